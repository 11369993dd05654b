import { aliasOf, modelIndex } from '../facts/matching.ts'
import type { Connection, Offer } from '../providers/types.ts'
import type { LibraryRow } from './types.ts'

/** One connection’s offers, to be found by the library’s rows. */
export function offerIndex({ provider }: Pick<Connection, 'provider'>, offers: readonly Offer[]) {
  const bySame = new Map<string, Offer>()
  const byId = new Map<string, Offer>()
  for (const offer of offers) {
    const same = offer.same ?? aliasOf(provider, offer.id)
    if (same) bySame.set(same, offer)
    byId.set(offer.id, offer)
  }
  const offerNamed = modelIndex(offers, (offer) => offer.section)

  return {
    /** The offer under the row’s own id. Only a shipped alias may cross sections. */
    exactly(row: LibraryRow): Offer | undefined {
      const offer = bySame.get(row.id) ?? byId.get(row.id)
      if (offer?.section === row.facts.section) return offer
      const alias = row.aliases?.[provider]?.find((name) => byId.has(name))
      return byId.get(alias ?? '')
    },
    named: (id: string) => byId.get(id),
    /** The offer whose name means the row’s model, as near as names tell. */
    alike: ({ id, facts }: LibraryRow): Offer | undefined =>
      offerNamed(facts.section, id) ?? offerNamed(facts.section, facts.name),
  }
}
