import type { InboxHook } from '#packages/engine'
import { notHereYet } from '../not-here-yet.ts'
import type { InboxSource } from '../types.ts'

/** What this engine’s Inbox reads through: the connected accounts, or the file that `INBOX_FIXTURES` names. */
export function source(): InboxSource {
  return notHereYet('source')
}

/** What the fixtures file wants raised and asked at each start. */
export function fixtureExtras(): { raised: Parameters<InboxHook['raise']>[0][]; asks: unknown[] } {
  return notHereYet('fixtureExtras')
}
