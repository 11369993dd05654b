import { perEngine } from '#packages/engine'
import { inbox } from '../../bound.ts'
import type { InboxItem } from '../../types.ts'

/** How long an origin is asked again and again about a message. */
const DAY_MS = 24 * 60 * 60_000

/** A message of which an automation can’t tell yet whether it is its own. */
export interface UntoldMessage {
  id: string
  /** When it was kept. */
  seen: number
  /** When its origin didn’t answer for the first time. */
  since: number
  /** The message was here before the automation was on. */
  backlog: boolean
}

/** By automation and message. */
const untold = perEngine(() => new Map<string, Map<string, UntoldMessage>>())

export function untoldOf(automation: string): UntoldMessage[] {
  return [...(untold().get(automation)?.values() ?? [])]
}

/** Has it looked at again after the next look. False once its origin has had a day to answer. */
export function tryAgain(automation: string, { id, seen }: InboxItem, backlog: boolean): boolean {
  const now = inbox().e.store.now()
  const its = untold().get(automation) ?? new Map<string, UntoldMessage>()
  const { since } = its.get(id) ?? { since: now }
  if (now - since > DAY_MS) return false
  untold().set(automation, its.set(id, { id, seen, since, backlog }))
  return true
}

export function isTold(automation: string, message: string) {
  const its = untold().get(automation)
  its?.delete(message)
  if (its?.size === 0) untold().delete(automation)
}

export function forgetUntold(automation: string) {
  untold().delete(automation)
}
