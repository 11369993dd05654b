import { notHereYet } from '../not-here-yet.ts'

/** Why something failed and what to do about it, from the reason that a run kept. */
export function fixOf(_reason: string, _node?: string): { line: string; fix: string } {
  return notHereYet('fixOf')
}

/** The text as a sentence. */
export function sentence(_text: string): string {
  return notHereYet('sentence')
}
