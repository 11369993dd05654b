import { notHereYet } from '../not-here-yet.ts'

/** A kind as it was once written, in today’s words; the address is trimmed. */
export function fromLegacy(_kind: string, _address: string): { kind: string; address: string } {
  return notHereYet('fromLegacy')
}
