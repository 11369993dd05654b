import type { ProgramTrigger } from '#packages/programs'
import type { TriggerEvent } from '#packages/workflow'
import { notBuilt } from '../../not-built.ts'
import type { LabEvent } from '../../types/events.ts'

/** The events that a program listens to, in its order. */
export function whensOf(trigger: ProgramTrigger | null): TriggerEvent[] {
  if (trigger?.events?.length) return trigger.events
  return trigger?.event ? [trigger.event] : []
}

/** The event that a program’s `when` names. */
export function eventOf({ origin, kind }: Pick<TriggerEvent, 'origin' | 'kind'>): LabEvent {
  return `${origin}.${kind}` as LabEvent
}

/** Whether all filters of a `when` hold for what happened. */
export function matches(when: TriggerEvent, item: Record<string, unknown>): boolean {
  return notBuilt('an event’s filters', when, item)
}

/** "a file added in Documents, in Documents › incoming, named *.csv" */
export function eventWords(when: TriggerEvent): string {
  return notBuilt('an event in words', when)
}
