import { present } from '#packages/contracts'
import { inbox } from '../bound.ts'
import { FOR_YOU, LABEL } from '../items/order.ts'
import { isOpen } from '../items/states.ts'
import { lastLook } from '../looks/look-rows.ts'
import { looking } from '../looks/one-look.ts'
import { serviceName } from '../shared.ts'
import { isNew } from '../stories/story.ts'
import type { OrganizeList, OrganizeQuery, OrganizeRow } from '../types.ts'
import { cursorOf, isOlder, type Placed, pageSize, readCursor } from '../views/paging.ts'
import { byCount, labelLines } from './labels.ts'
import { type NewStories, newStories } from './new-stories.ts'
import { organizeRow } from './organize-row.ts'
import { pagingOf } from './paging-of.ts'
import { storyCard } from './story-card.ts'
import { type WaitingRow, waitingRows } from './waiting.ts'

/** A message, or the newest waiting one of its story, that is or will be a row. */
interface Entry extends WaitingRow {
  fresh: boolean
}

/** What a list shows of all that it has. */
interface Listed {
  fresh: number
  total: number
  page: Placed[]
  left: number
}

/**
 * New, a label’s list or For You: what waits for the person, the newest first. The counts cover all
 * of it; only the page’s messages are read whole.
 */
export function newList(query: OrganizeQuery = {}): OrganizeList {
  const now = inbox().e.store.now()
  const { foryou = false, origin, limit } = query
  const label = foryou ? undefined : query.label
  const section = label && query.section
  const before = readCursor(query.before)
  const size = pageSize(limit)

  const folded = waitingRows(`${LABEL} is not null`)
  const inNew = newStories(present({ origin, before, size }), now)
  let listed = listedInNew(inNew, origin)
  if (label || foryou) {
    const entries = label
      ? foldedEntries(folded, label, section, now)
      : storiesOf(waitingRows(`${FOR_YOU} is not null`), now)
    listed = pageOf(entries, present({ origin, before, size }))
  }
  const last = listed.page.at(-1)

  return present({
    fresh: listed.fresh,
    total: listed.total,
    origins: originsOf(inNew),
    origin: origin ?? null,
    label: label ?? null,
    section: section ?? null,
    foryou: foryou || undefined,
    labels: labelLines(folded, now),
    rows: listed.page.flatMap(({ id }) => rowFor(id, { foryou, label }, now)),
    left: listed.left,
    next: listed.left > 0 && last ? cursorOf(last) : undefined,
    looking: looking(),
    paging: pagingOf(),
    looked: lastLook() ?? null,
  })
}

function listedInNew({ origins, page, left }: NewStories, origin?: string): Listed {
  const counted = origins.filter(({ service }) => !origin || service === origin)
  return {
    fresh: counted.reduce((sum, { fresh }) => sum + fresh, 0),
    total: counted.reduce((sum, { count }) => sum + count, 0),
    page,
    left,
  }
}

function pageOf(
  entries: Entry[],
  { origin, before, size }: { origin?: string; before?: Placed; size: number },
): Listed {
  const fitting = origin ? entries.filter(({ service }) => service === origin) : entries
  const rest = before ? fitting.filter((entry) => isOlder(entry, before)) : fitting
  const page = rest.slice(0, size)
  return {
    fresh: fitting.filter(({ fresh }) => fresh).length,
    total: fitting.length,
    page,
    left: rest.length - page.length,
  }
}

/**
 * Each story once, as its newest waiting message among the rows. It is fresh when its newest message
 * of all is new, which may be one of the others.
 */
function storiesOf(rows: WaitingRow[], now: number): Entry[] {
  const newestIds = new Set<string>()
  return rows
    .filter((row) => isOpen(row, now) && !newestIds.has(row.newest) && newestIds.add(row.newest))
    .map((row) => {
      const newest = inbox().items.get(row.newest)
      return { ...row, fresh: newest !== null && isNew(newest, now) }
    })
}

function foldedEntries(
  folded: WaitingRow[],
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

function originsOf({ origins }: NewStories): OrganizeList['origins'] {
  return origins
    .map(({ service: id, count, fresh }) => ({ id, name: serviceName(id), count, fresh }))
    .sort(byCount)
}
