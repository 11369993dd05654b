import { whenOf } from '#packages/contracts'

/** A time as the person reads it, from milliseconds since the epoch. */
export function when(time: number): string {
  return whenOf(time)
}
