import { present as compact, dayOf } from '#packages/contracts'
import { inbox } from '../bound.ts'
import { AT, NOT_MINE, WAITS } from '../items/order.ts'
import { inFeed, isOpen, needsYou } from '../items/states.ts'
import { lastLook, lookOf } from '../looks/look-rows.ts'
import { looking } from '../looks/one-look.ts'
import { EVERY_MS, LOOK_JOB } from '../shared.ts'
import { source as reads } from '../sources/source.ts'
import { snoozeChoices } from '../stories/snooze.ts'
import type { Feed, FeedPage, FeedQuery, InboxItem, ServiceLine } from '../types.ts'
import { askItem, waitingAsks } from './ask-item.ts'
import { cursorOf, isOlder, newer, pageSize, readCursor } from './paging.ts'
import { present } from './present.ts'
import { findSaying, wordsOf } from './search.ts'

/** What needs the person now, and how the services stand. */
export async function feed({ source, q }: FeedQuery = {}): Promise<Feed> {
  const services = await servicesNow()
  const now = inbox().e.store.now()
  const words = wordsOf(q)
  const waiting = findSaying(words, `kept = 'true' and ${WAITS}`)
    .filter((item) => needsYou(item, now) && (!source || item.service === source))
    .sort((a, b) => b.rank - a.rank || b.sure - a.sure || b.at - a.at)
  const asks = waitingAsks(words, source).toReversed()
  const ended = lastLook()

  return compact({
    items: waiting.map((item) => present(item, now)),
    services,
    order: [...waiting.slice(0, 1), ...asks, ...waiting.slice(1)].map(({ id }) => id),
    // Before the first look has ended, nothing can be called all clear.
    looking: looking() || (services.length > 0 && ended === undefined),
    lastLook: ended,
    nextLookIn: secondsToLook(now),
    doneToday: doneToday(now),
    snooze: snoozeChoices(now),
  })
}

/** All that was kept and every ask that waits, the newest first. */
export function everything({
  source,
  q,
  before,
  limit,
}: FeedQuery & { before?: string; limit?: number } = {}): FeedPage {
  const now = inbox().e.store.now()
  const most = pageSize(limit)
  const words = wordsOf(q)
  const cursor = readCursor(before)
  const found = [
    ...keptBefore(cursor, words, source, most + 1).map((item) => present(item, now)),
    ...waitingAsks(words, source)
      .filter((ask) => !cursor || isOlder(ask, cursor))
      .map(askItem),
  ].sort(newer)
  const items = found.slice(0, most)
  const last = items.at(-1)
  return compact({ items, next: last && found.length > most ? cursorOf(last) : undefined })
}

/** How the services that the Inbox reads stand, each with its accounts. */
export async function servicesNow(): Promise<ServiceLine[]> {
  const services = await reads().connected()
  return Promise.all(services.map(serviceLine))
}

async function serviceLine(id: string): Promise<ServiceLine> {
  const listed = await Promise.try(() => reads().accounts(id)).catch(() => [])
  if (!listed.length) return { id, state: lookOf(id)?.error ? 'stopped' : 'connected' }

  const accounts = listed.map(({ id: account, who }, index) => {
    const { error, at } = lookOf(id, account, index === 0) ?? {}
    const state = error ? ('stopped' as const) : ('connected' as const)
    return compact({ id: account, who: who || account, state, error, lastLook: at })
  })
  const stopped = accounts.every(({ state }) => state === 'stopped')
  return { id, state: stopped ? 'stopped' : 'connected', accounts }
}

function keptBefore(
  cursor: ReturnType<typeof readCursor>,
  words: string[],
  source: string | undefined,
  most: number,
): InboxItem[] {
  const where = [NOT_MINE]
  const params = []
  if (source) {
    where.push('service = ?')
    params.push(source)
  }
  if (cursor) {
    where.push(`${AT} <= ? and (${AT} < ? or id < ?)`)
    params.push(cursor.at, cursor.at, cursor.id)
  }
  return findSaying(words, where.join(' and '), params, most)
}

function secondsToLook(now: number) {
  const job = inbox().e.jobs.get(LOOK_JOB)
  const next = job?.state === 'due' ? job.at : now + EVERY_MS
  return Math.max(0, Math.ceil((next - now) / 1_000))
}

/** How much of what came into the feed today is dealt with. */
function doneToday(now: number) {
  const since = dayOf(now, now).start
  const today = inbox().items.all(`kept = 'true' and json_extract(json, '$.seen') >= ?`, [since])
  return today.filter((item) => inFeed(item) && !isOpen(item, now)).length
}
