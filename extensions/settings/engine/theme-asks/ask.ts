import { notHereYet } from '../not-here-yet.ts'

/** Starts a turn; throws when it can’t begin. */
export async function ask(_id: string, _body: Record<string, unknown>): Promise<void> {
  notHereYet('ask')
}

export function stopAsk(_id: string): void {
  notHereYet('stopAsk')
}

/** Puts landed changes back. */
export async function undo(_id: string, _changes: unknown): Promise<void> {
  notHereYet('undo')
}
