import { notHereYet } from '../not-here-yet.ts'

/** Hands the senders of kept messages to the people registry, in the background. */
export function startBackfill(): void {
  notHereYet('startBackfill')
}
