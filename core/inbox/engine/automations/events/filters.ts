import { isRecord } from '#packages/contracts'
import type { DeclaredEvent } from '#packages/engine'
import { own, type TriggerEvent } from '#packages/workflow'
import type { InboxItem } from '../../types.ts'
import type { Listened } from './declared-events.ts'
import { keptValue } from './event-fields.ts'
import { ownValues } from './event-item.ts'
import { environmentsIn, isReadFilter, labelsIn } from './origin-read.ts'
import { isEvent } from './raised-events.ts'

type Said = Record<string, unknown>

/**
 * Whether an item is the event, and all that the program asks of it holds. `read` is what the
 * item’s origin said: left out nobody asked, null there is nothing.
 */
export function matches({ when, event }: Listened, item: InboxItem, read?: unknown): boolean {
  const said = event.raises ? ownValues(event.raises, item, read) : {}
  if (!said) return false
  // Only a read can tell, and there is none.
  if (event.raises && Object.keys(said).length === 0 && (read ?? null) === null) return false
  return filtersOf(when).every(([name, wanted]) => {
    return holds(wanted, filterValues(item, event, name, { said, read }))
  })
}

/** The same before a read: what only a read tells counts as so. */
export function mayMatch({ when, event }: Listened, item: InboxItem): boolean {
  if (!isEvent(item, event)) return false
  const said = event.raises ? ownValues(event.raises, item) : {}
  return filtersOf(when).every(([name, wanted]) => {
    if (isReadFilter(event.origin, name)) return true
    if (event.raises && name !== 'in' && ownValue(said, name) === undefined) return true
    return holds(wanted, filterValues(item, event, name, { said }))
  })
}

function filtersOf({ filters }: TriggerEvent) {
  return Object.entries(filters)
}

/** What a filter compares with what the program wants. */
function filterValues(
  item: InboxItem,
  { origin, fields }: DeclaredEvent,
  name: string,
  { said, read }: { said?: Said | undefined; read?: unknown },
): unknown[] {
  const owned = ownValue(said, name)
  if (owned !== undefined) return spread(owned)
  if (name === 'in') return origin === 'gmail' ? labelsIn(item, read) : [item.place]
  if (name === 'environment') return environmentsIn(read)
  return [keptValue(item, name, own(fields, name))].flatMap(spread)
}

/** What the event itself compares, else its field of that name. */
function ownValue(said: Said | undefined, name: string): unknown {
  const compared = said?.$filters
  return (isRecord(compared) ? own(compared, name) : undefined) ?? (said && own(said, name))
}

function spread(value: unknown): unknown[] {
  if (Array.isArray(value)) return value.flatMap(spread)
  if (isRecord(value)) return Object.values(value).filter((each) => typeof each === 'string')
  return [value]
}

function holds(wanted: string, values: unknown[]): boolean {
  return values.some((value) => (value ?? null) !== null && plain(value) === plain(wanted))
}

/** “#Support” is support. */
function plain(value: unknown): string {
  return String(value).trim().replace(/^[#@]/, '').toLowerCase()
}
