import { notBuilt } from '../not-built.ts'

/** What a place holds, in at most so many letters. */
export function holdsOf(pile: string, room = Number.POSITIVE_INFINITY): string {
  return notBuilt('what a place holds', pile, room)
}
