import { upperFirst } from '#packages/contracts'
import type { OffersRegistry } from '../types.ts'

/** The kinds that Spaces has of its own. */
const OWN: Record<string, string> = { thing: 'Thing', kept: 'Kept result', note: 'Note' }

/** A kind in words, with a capital; one that nobody offers any more by its own last word. */
export function wordOf(offers: Pick<OffersRegistry, 'find'>, kind: string): string {
  const [noun] = offers.find(kind)?.offer.noun ?? []
  const words = noun ?? kind.slice(kind.lastIndexOf('.') + 1).replace(/[_-]+/g, ' ')
  return OWN[kind] ?? upperFirst(words)
}
