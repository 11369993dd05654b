import { perEngine } from '#packages/engine'
import type { InboxItem } from '../../types.ts'

/** After how many looks nobody asks an origin about a message any more: a day of them. */
const MOST_TRIES = 288

/** A message of which an automation can’t tell yet whether it is its own. */
export interface UntoldMessage {
  id: string
  /** When it was kept. */
  seen: number
  /** How often its origin didn’t answer. */
  tries: number
  /** The message was here before the automation was on. */
  backlog: boolean
}

/** By automation and message. */
const untold = perEngine(() => new Map<string, Map<string, UntoldMessage>>())

export function untoldOf(automation: string): UntoldMessage[] {
  return [...(untold().get(automation)?.values() ?? [])]
}

/** Has it looked at again after the next look. False once its origin was asked often enough. */
export function tryAgain(automation: string, { id, seen }: InboxItem, backlog: boolean): boolean {
  const its = untold().get(automation) ?? new Map<string, UntoldMessage>()
  const tries = (its.get(id)?.tries ?? 0) + 1
  if (tries > MOST_TRIES) return false
  untold().set(automation, its.set(id, { id, seen, tries, backlog }))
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
