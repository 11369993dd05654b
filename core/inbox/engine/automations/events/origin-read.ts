import { isRecord, problemOf } from '#packages/contracts'
import type { DeclaredEvent } from '#packages/engine'
import { own } from '#packages/workflow'
import { inbox } from '../../bound.ts'
import { keptItem } from '../../items/kept-item.ts'
import { shownStory } from '../../origins/shaped-of.ts'
import { source } from '../../sources/source.ts'
import type { InboxItem } from '../../types.ts'
import { ownValuesAlone } from './event-item.ts'

/** By origin: what of an item only a fresh read of it tells. */
const FROM_READ: Record<string, { fields: string[]; filters: string[] }> = {
  github: {
    fields: [
      ...['files', 'labels', 'state', 'reviewers', 'checks', 'branch', 'assignees', 'milestone'],
    ],
    filters: ['label', 'you'],
  },
  sentry: { fields: ['level'], filters: ['environment'] },
  gmail: { fields: ['to'], filters: ['in'] },
}

export function isReadField(origin: string, name: string): boolean {
  return own(FROM_READ, origin)?.fields.includes(name) ?? false
}

export function isReadFilter(origin: string, name: string): boolean {
  return own(FROM_READ, origin)?.filters.includes(name) ?? false
}

/** Whether a run on the event reads something that only a read tells. */
export function needsRead({ origin, fields }: DeclaredEvent, filters: string[]): boolean {
  return (
    Object.keys(fields).some((name) => isReadField(origin, name)) ||
    filters.some((name) => isReadFilter(origin, name))
  )
}

/** Whether only a read tells that the item is the event, as these filters narrow it. */
export function toldByRead(event: DeclaredEvent, filters: string[], item: InboxItem): boolean {
  return filters.some((name) => isReadFilter(event.origin, name)) || onlyReadTells(event, item)
}

export function onlyReadTells({ raises }: DeclaredEvent, item: InboxItem): boolean {
  const raisedValues = raises && ownValuesAlone(raises, item)
  if (!raises || !raisedValues) return false
  return Object.keys(raisedValues).length === 0 || ownValuesAlone(raises, item, null) === undefined
}

/** What an item’s origin says of it now; null when that is nothing. */
export interface OriginRead {
  read: unknown
  /** It didn’t answer. */
  failed?: true
}

export async function readOf(item: InboxItem): Promise<OriginRead> {
  const { e, closed } = inbox()
  const { service, account } = item
  try {
    const story = shownStory(item).map(keptItem)
    const read = await source().detail?.(service, account, keptItem(item), story)
    return { read: read ?? null }
  } catch (error) {
    closed.throwIfAborted()
    const { line } = problemOf(error)
    e.log(`inbox: a message on ${service} wasn’t read for its automations’ fields`, line)
    return { read: null, failed: true }
  }
}

/** A field as a read has it: of the mail itself, of the issue, or of the whole. */
export function valueInRead({ ref }: InboxItem, name: string, read: unknown): unknown {
  if (!isRecord(read)) return undefined
  const places = [mailIn(read, ref), read.issue, read.subject, read]
  return places.filter(isRecord).find((place) => Object.hasOwn(place, name))?.[name]
}

/** The labels of one mail in the read of its thread, the person’s own by id and by name. */
export function labelsIn({ ref }: InboxItem, read: unknown): unknown[] {
  if (!isRecord(read)) return []
  const labels = mailIn(read, ref)?.labels
  if (!Array.isArray(labels)) return []
  const own = Array.isArray(read.yours) ? read.yours.filter(isRecord) : []
  const names = own.filter(({ id }) => labels.includes(id)).map(({ name }) => name)
  return [...labels, ...names]
}

/** The environments of an issue’s latest event. */
export function environmentsIn(read: unknown): unknown[] {
  const event = isRecord(read) && isRecord(read.event) ? read.event : {}
  const tags = Array.isArray(event.tags) ? event.tags.filter(isRecord) : []
  return tags.filter(({ key }) => key === 'environment').map(({ value }) => value)
}

function mailIn({ mails }: Record<string, unknown>, ref: string) {
  return Array.isArray(mails) ? mails.filter(isRecord).find(({ id }) => id === ref) : undefined
}
