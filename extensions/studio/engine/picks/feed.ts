import { Ids } from '#packages/store'
import { library } from '../library/library.ts'
import { shown } from '../library/shown.ts'
import type { FeedAsk } from '../types/view.ts'
import { batchOf } from './batch-of.ts'
import { drawNear, passedOver } from './draw-near.ts'
import { inRandomOrder } from './in-random-order.ts'
import { interests } from './interests.ts'
import { type Print, printOf } from './print.ts'
import { spreadOut } from './spread-out.ts'

const USUAL = 6
const MOST = 20

/** So many of those seen last keep their near copies away. */
const RECENT = 30

/** The chance that one comes first of which nobody knows yet what it looks like. */
const EXPLORING = 0.15

/**
 * The ids of what the feed shows next. Nothing is kept from one call to the next: the window tells what
 * was seen and how it was liked.
 */
export function feedNext({ n, pool = [], seen = [], pos = [], neg = [] }: FeedAsk): string[] {
  const size = Math.min(MOST, Math.max(1, Math.round(n ?? 0) || USUAL))
  const seenIds = new Set(seen)
  const recent = [...seenIds].slice(-RECENT).flatMap((id) => printFor(id) ?? [])
  const batch = batchOf(size, recent)

  const offered = [...new Set(pool)].filter((id) => !seenIds.has(id) && isOfFeed(id))
  const prints = offered.map(printFor)
  const comparable = offered.flatMap((id, at) => {
    const print = prints[at]
    return print ? [{ id, print }] : []
  })
  const unknown = offered.filter((_, at) => !prints[at])
  if (unknown.length > 0 && Ids.chance() < EXPLORING) {
    for (const id of inRandomOrder(unknown).take(1)) batch.take({ id })
  }
  const liked = interests(pos, new Map(pos.map(({ id }) => [id, printFor(id)])))
  if (liked.length > 0) drawNear(comparable, { liked, passed: passedOver(neg, printFor) }, batch)
  else spreadOut(comparable, batch)
  // A near copy is better than nothing.
  for (const id of inRandomOrder(offered)) {
    if (batch.isFull()) break
    batch.take({ id })
  }
  return batch.ids()
}

function isOfFeed(id: string): boolean {
  const item = library().get(id)
  return item !== undefined && shown(item) && item.kind !== 'sound'
}

function printFor(id: string): Print | undefined {
  const item = library().get(id)
  return item && printOf(item)
}
