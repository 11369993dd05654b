import type { DeclaredEvent } from '#packages/engine'
import type { ProgramTrigger } from '#packages/programs'
import { inbox } from '../bound.ts'
import { notHereYet } from '../not-here-yet.ts'
import type { InboxItem } from '../types.ts'

/** One `when({ event, … })` of a program. */
export interface When {
  origin: string
  kind: string
  filters: Record<string, string>
}

/** By "<origin>.<kind>": what the connectors declare. */
export function declared(): Record<string, DeclaredEvent> {
  const { connectors } = inbox().e.known
  return Object.assign({}, ...connectors.map((connector) => connector.inbox?.events))
}

export function whensOf(_trigger: ProgramTrigger | null): When[] {
  return notHereYet('whensOf')
}

/** The events that an item raises: `sure` without a read of its origin, `maybe` only a read can tell. */
export function eventsOf(_item: InboxItem): { sure: string[]; maybe: string[] } {
  return notHereYet('eventsOf')
}

/** The item as a program reads it for one event. */
export function itemOf(
  _item: InboxItem,
  _event: DeclaredEvent,
  _read?: unknown,
): Record<string, unknown> {
  return notHereYet('itemOf')
}

/** `read` left out: nobody asked the origin. */
export function matches(
  _when: When,
  _event: DeclaredEvent,
  _item: InboxItem,
  _read?: unknown,
): boolean {
  return notHereYet('matches')
}
