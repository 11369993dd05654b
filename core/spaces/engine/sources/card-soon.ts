import { notHereYet } from '../not-here-yet.ts'

/** Asks for the space’s card a moment after its sources stop changing. */
export function cardSoon(_space: string, _run?: string): void {
  notHereYet('cardSoon')
}
