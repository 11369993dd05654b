import { itemOf } from '../library/item-of.ts'
import { library } from '../library/library.ts'
import { shown } from '../library/shown.ts'
import { bitsIn, hashParts } from '../reading/hamming.ts'
import type { Similar } from '../types/view.ts'

/** What is further off looks like something else. */
const FURTHEST = 0.4

/** What looks like an item, the nearest first. It isn’t `ready` before it has a fingerprint. */
export function similar(reference: string, most = 24): { ready: boolean; results: Similar[] } {
  const { id, kind, phash } = itemOf(reference)
  if (!phash) return { ready: false, results: [] }
  const [high, low] = hashParts(phash)
  const distanceTo = (hash: string) => {
    const [otherHigh, otherLow] = hashParts(hash)
    return (bitsIn(high ^ otherHigh) + bitsIn(low ^ otherLow)) / 64
  }
  const results = library()
    .list()
    // A video’s fingerprint is one frame’s, and says nothing next to a photo’s.
    .filter((other) => other.kind === kind && other.id !== id && shown(other))
    .flatMap((other): Similar[] =>
      other.phash ? [{ id: other.id, d: distanceTo(other.phash) }] : [],
    )
    .filter(({ d }) => d <= FURTHEST)
    .sort((one, other) => one.d - other.d)
  return { ready: true, results: results.slice(0, most) }
}
