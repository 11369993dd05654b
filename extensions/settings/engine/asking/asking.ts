import { notHereYet } from '../not-here-yet.ts'
import type { AskingPage } from '../types.ts'

export function asking(): AskingPage {
  return notHereYet('asking')
}

/** Passes over what can’t be used. */
export function setAsking(_body: Record<string, unknown>): void {
  notHereYet('setAsking')
}

/** Nothing keeps standing approvals yet. */
export function standing(_id: string, _what: 'undo' | 'back'): void {
  notHereYet('standing')
}
