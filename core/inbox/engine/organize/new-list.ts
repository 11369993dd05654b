import { present } from '#packages/contracts'
import { inbox } from '../bound.ts'
import { FOR_YOU, LABEL } from '../items/order.ts'
import { isOpen } from '../items/states.ts'
import { lastLook } from '../looks/look-rows.ts'
import { looking } from '../looks/one-look.ts'
import { serviceName } from '../shared.ts'
import type { OrganizeList, OrganizeQuery, OrganizeRow } from '../types.ts'
import { cursorOf, isOlder, pageSize, readCursor } from '../views/paging.ts'
import { byCount, labelLines } from './labels.ts'
import { organizeRow } from './organize-row.ts'
import { pagingOf } from './paging-of.ts'
import { storyCard } from './story-card.ts'
import { type WaitingRow, waitingRows } from './waiting.ts'

/** The most messages that New counts. */
const WAITING_MOST = 20_000

/** A message, or the newest waiting one of its story, that is or will be a row. */
interface Entry extends WaitingRow {
  fresh: boolean
}

/**
 * New, a label’s list or For You: what waits for the person, the newest first. The counts cover all
 * of it; only the page’s messages are read whole.
 */
export function newList(query: OrganizeQuery = {}): OrganizeList {
  const now = inbox().e.store.now()
  const { foryou = false, origin, before, limit } = query
  const label = foryou ? undefined : query.label
  const section = label && query.section

  const folded = waitingRows(`${LABEL} is not null`)
  const waiting = waitingRows(undefined, WAITING_MOST)
  const inNew = storiesOf(
    waiting.filter((row) => row.label === null),
    folded,
    now,
  )
  let entries = inNew
  if (label) entries = foldedEntries(folded, label, section, now)
  if (foryou) entries = storiesOf(waitingRows(`${FOR_YOU} is not null`), waiting, now)

  const fitting = origin ? entries.filter(({ service }) => service === origin) : entries
  const cursor = readCursor(before)
  const rest = cursor ? fitting.filter((entry) => isOlder(entry, cursor)) : fitting
  const page = rest.slice(0, pageSize(limit))
  const last = page.at(-1)
  const remaining = rest.length - page.length

  return present({
    fresh: countFresh(fitting),
    total: fitting.length,
    origins: originsOf(inNew),
    origin: origin ?? null,
    label: label ?? null,
    section: section ?? null,
    foryou: foryou || undefined,
    labels: labelLines(folded, now),
    rows: page.flatMap(({ id }) => rowFor(id, { foryou, label }, now)),
    left: remaining,
    next: remaining > 0 && last ? cursorOf(last) : undefined,
    looking: looking(),
    paging: pagingOf(),
    looked: lastLook() ?? null,
  })
}

/**
 * Each story once, as its newest waiting message among the rows. It is fresh when its newest message
 * of all is new, which may be one of the others.
 */
function storiesOf(
  rows: readonly WaitingRow[],
  others: readonly WaitingRow[],
  now: number,
): Entry[] {
  const isFresh = (row: WaitingRow) => row.opened === null && isOpen(row, now)
  const newestWaiting = new Map<string, WaitingRow>()
  for (const row of rows) {
    if (!newestWaiting.has(row.newest) && isOpen(row, now)) newestWaiting.set(row.newest, row)
  }
  const stories = [...newestWaiting.values()]
  // Nearly always the newest of all waits itself.
  const isElsewhere = stories.some(({ id, newest }) => id !== newest)
  const freshOthers = new Set(isElsewhere ? others.filter(isFresh).map(({ id }) => id) : [])
  return stories.map((row) => ({
    ...row,
    fresh: row.newest === row.id ? isFresh(row) : freshOthers.has(row.newest),
  }))
}

function foldedEntries(
  folded: readonly WaitingRow[],
  label: string,
  section: string | undefined,
  now: number,
): Entry[] {
  return folded
    .filter((row) => row.label === label && (!section || row.section === section))
    .filter((row) => isOpen(row, now))
    .map((row) => ({ ...row, fresh: row.opened === null }))
}

function rowFor(
  id: string,
  { foryou, label }: Pick<OrganizeQuery, 'foryou' | 'label'>,
  now: number,
): OrganizeRow[] {
  const item = inbox().items.get(id)
  if (!item) return []
  if (label) {
    const folded = { label, section: item.fold?.section ?? null }
    return [{ ...organizeRow(item, undefined, now), folded }]
  }
  const row = organizeRow(item, storyCard(item, now), now)
  const { why, by } = item.foryou ?? {}
  return [foryou ? present({ ...row, why, by }) : row]
}

function originsOf(entries: Entry[]): OrganizeList['origins'] {
  const byService = Map.groupBy(entries, ({ service }) => service)
  return [...byService]
    .map(([id, its]) => ({
      id,
      name: serviceName(id),
      count: its.length,
      fresh: countFresh(its),
    }))
    .sort(byCount)
}

function countFresh(entries: Entry[]) {
  return entries.filter(({ fresh }) => fresh).length
}
