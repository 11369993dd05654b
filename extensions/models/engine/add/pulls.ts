import { notHereYet } from '../not-here-yet.ts'

/** Takes up the queued pulls of the engine in hand. */
export function handlePulls(): void {
  notHereYet('handlePulls')
}

/** A pull’s key among those in flight. */
export function pullKey(_provider: string, _model: string): string {
  return notHereYet('pullKey')
}
