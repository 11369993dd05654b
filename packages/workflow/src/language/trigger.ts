import type { Trigger, TriggerEvery } from '../graph.ts'
import { notHereYet } from '../not-here-yet.ts'
import type { CallExpression, CompileContext } from './context.ts'

/** What one when(…) says; undefined after reporting. */
export function triggerOf(_context: CompileContext, _when: CallExpression): Trigger | undefined {
  return notHereYet('triggerOf')
}

/** How often, as "15m", "1d 08:00" or "weekdays 08:00" say it; else the problem in words. */
export function everyOf(_text: string): TriggerEvery | string {
  return notHereYet('everyOf')
}

/** “every day at 08:00, or a webhook (not here yet)”; “by hand only” without a trigger. */
export function triggerWords(_trigger: Trigger | null | undefined): string {
  return notHereYet('triggerWords')
}
