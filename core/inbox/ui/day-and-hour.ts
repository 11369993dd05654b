import { clock } from '#packages/contracts'
import { when } from '#packages/ui'

/** A time ahead with its hour: "18:00", "4 Jan, 08:00". */
export function dayAndHour(time: number): string {
  const words = when(time)
  return words.includes(':') ? words : `${words}, ${clock(time)}`
}
