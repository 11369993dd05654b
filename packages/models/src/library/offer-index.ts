import { aliasOf, keyOf, strictKeyOf } from '../facts/matching.ts'
import type { Connection, Offer } from '../providers/types.ts'
import type { LibraryRow } from './types.ts'

/** One connection’s offers, to be found by the library’s rows. */
export function offerIndex({ provider }: Pick<Connection, 'provider'>, offers: readonly Offer[]) {
  const bySame = new Map<string, Offer>()
  const byId = new Map<string, Offer>()
  const byStrictKey = new Map<string, Offer>()
  const byKey = new Map<string, Offer[]>()
  for (const offer of offers) {
    const same = offer.same ?? aliasOf(provider, offer.id)
    if (same) bySame.set(same, offer)
    byId.set(offer.id, offer)
    const strict = strictKeyOf(offer.id)
    if (strict && !byStrictKey.has(strict)) byStrictKey.set(strict, offer)
    for (const key of new Set([keyOf(offer.id), keyOf(offer.name)])) {
      if (key) byKey.set(key, [...(byKey.get(key) ?? []), offer])
    }
  }

  /** What two models of the connection share is no name of either. */
  function onlyOne(key: string, { facts }: LibraryRow) {
    const alike = (byKey.get(key) ?? []).filter((offer) => offer.section === facts.section)
    const models = new Set(alike.map((offer) => strictKeyOf(offer.id)))
    return models.size === 1 ? alike[0] : undefined
  }

  return {
    /** The offer under the row’s own id. Only a shipped alias may cross sections. */
    exactly(row: LibraryRow): Offer | undefined {
      const offer = bySame.get(row.id) ?? byId.get(row.id)
      if (offer?.section === row.facts.section) return offer
      const alias = row.aliases?.[provider]?.find((name) => byId.has(name))
      return byId.get(alias ?? '')
    },
    /** The offer whose name means the row’s model, as near as names tell. */
    alike(row: LibraryRow): Offer | undefined {
      const near = byStrictKey.get(strictKeyOf(row.id))
      if (near?.section === row.facts.section) return near
      return onlyOne(keyOf(row.id), row) ?? onlyOne(keyOf(row.facts.name), row)
    },
  }
}
