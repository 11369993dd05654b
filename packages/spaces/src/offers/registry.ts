import type { FoundOffer, Offerer, OffersRegistry } from '../types.ts'
import { byLink } from './by-link.ts'

export function offersRegistry(): OffersRegistry {
  const offerers = new Map<string, Offerer>()
  /** Every offer by its kind, in the order declared; the first of a kind counts. */
  const offers = new Map<string, FoundOffer>()

  function declare(offerer: Offerer) {
    offerers.set(offerer.id, offerer)
    offers.clear()
    for (const by of offerers.values()) {
      for (const offer of by.offers) {
        const kind = `${offer.of?.id ?? by.id}.${offer.item}`
        if (!offers.has(kind)) offers.set(kind, { kind, by, offer })
      }
    }
  }

  function usable({ id, where, open }: Offerer, connected: string[]) {
    return where !== 'service' || open === true || connected.includes(id)
  }

  return {
    declare,
    fallback(offerer) {
      if (!offerers.has(offerer.id)) declare(offerer)
    },
    list: () => [...offerers.values()],
    find: (kind) => offers.get(kind),
    usable,

    accountFor(kind, named) {
      const by = offers.get(kind)?.by
      if (by?.where !== 'service') return undefined
      return named || quietly(() => by.accounts?.()[0])
    },
    whoOf: (offerer, account) => quietly(() => offerer.who?.(account)) || undefined,

    kinds: (connected) =>
      [...offers.values()]
        .filter(({ by, offer }) => !offer.soon && usable(by, connected))
        .map(({ kind }) => kind),
    byLink: (link) => byLink([...offers.values()], link),
    clear() {
      offerers.clear()
      offers.clear()
    },
  }
}

/** What connectors say of their accounts must not keep a space from showing. */
function quietly<T>(ask: () => T): T | undefined {
  try {
    return ask()
  } catch {
    return undefined
  }
}
