import { notBuilt } from '../../not-built.ts'
import type { LabEvent, LabEventItem } from '../../types/events.ts'

export type Hearer = (event: LabEvent, item: LabEventItem) => void

/**
 * Tells the automations that something happened. What an automation did itself, by its run, raises nothing.
 * It never throws.
 */
export function raise(event: string, item: Record<string, unknown>, by?: string) {
  notBuilt('telling automations of an event', event, item, by)
}

/** Sets the one who hears all events; none without one. */
export function onLabEvent(hearer?: Hearer) {
  notBuilt('hearing the Lab’s events', hearer)
}

/** What the event told last, also before this start. */
export function lastOf(event: LabEvent): LabEventItem | undefined {
  return notBuilt('the last event of its kind', event)
}
