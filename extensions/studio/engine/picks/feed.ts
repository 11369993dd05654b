import { Ids } from '#packages/store'
import { library } from '../library/library.ts'
import { shown } from '../library/shown.ts'
import type { LibraryItem } from '../types/item.ts'
import type { FeedAsk, WeighedItem } from '../types/view.ts'
import { batchOf } from './batch-of.ts'
import { drawNear } from './draw-near.ts'
import { inRandomOrder } from './in-random-order.ts'
import { interests } from './interests.ts'
import { offersOf, type WeighedPrint } from './offers-of.ts'
import { spreadOut } from './spread-out.ts'

const USUAL = 6
const MOST = 20

/** So many of those seen last keep their near copies away. */
const RECENT = 30

/** How many of those passed over are weighed. */
const PASSED = 20

/** The chance that one comes first of which nobody knows yet what it looks like. */
const EXPLORING = 0.15

/**
 * The ids of what the feed shows next. Nothing is kept from one call to the next: the window tells what
 * was seen and how it was liked.
 */
export async function feedNext({
  n,
  pool = [],
  seen = [],
  pos = [],
  neg = [],
}: FeedAsk): Promise<string[]> {
  const size = Math.min(MOST, Math.max(1, Math.round(n ?? 0) || USUAL))
  const seenIds = new Set(seen)
  const recent = offersOf(lookUpItems([...seenIds].slice(-RECENT)))
  const batch = batchOf(
    size,
    recent.map(({ print }) => print),
  )

  const offered = lookUpItems(pool.filter((id) => !seenIds.has(id))).filter(isOfFeed)
  const unknown = offered.filter((item) => !hasPrint(item))
  if (unknown.length > 0 && Ids.chance() < EXPLORING) {
    for (const { id } of inRandomOrder(unknown).take(1)) batch.take({ id })
  }
  const comparable = offered.filter(hasPrint)
  const liked = interests(heaviest(pos))
  if (liked.length > 0) await drawNear(comparable, { liked, passed: heaviest(neg, PASSED) }, batch)
  else spreadOut(comparable, batch)
  // A near copy is better than nothing.
  for (const { id } of inRandomOrder(offered)) {
    if (batch.isFull()) break
    batch.take({ id })
  }
  return batch.ids()
}

function lookUpItems(ids: readonly string[]): LibraryItem[] {
  const { get } = library()
  return ids.map((id) => get(id)).filter((item) => item !== undefined)
}

function isOfFeed(item: LibraryItem): boolean {
  return shown(item) && item.kind !== 'sound'
}

function hasPrint({ phash, vhash }: LibraryItem): boolean {
  return Boolean(phash || vhash)
}

/** In order of their weight, without those of which nobody knows what they look like. */
function heaviest(weighed: readonly WeighedItem[], most?: number): WeighedPrint[] {
  return weighed
    .filter(({ w }) => w > 0)
    .toSorted((one, other) => other.w - one.w)
    .slice(0, most)
    .flatMap(({ id, w }) => offersOf(lookUpItems([id])).map(({ print }) => ({ print, w })))
}
