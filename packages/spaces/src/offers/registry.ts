import { notHereYet } from '../not-here-yet.ts'
import type { FoundOffer, Offerer, OffersRegistry } from '../types.ts'

export function offersRegistry(): OffersRegistry {
  const offerers = new Map<string, Offerer>()

  function all(): FoundOffer[] {
    return [...offerers.values()].flatMap((by) =>
      by.offers.map((offer) => ({ kind: `${offer.of?.id ?? by.id}.${offer.item}`, by, offer })),
    )
  }

  function find(kind: string) {
    return all().find((found) => found.kind === kind)
  }

  function usable({ id, where, open }: Offerer, connected: string[]) {
    return where !== 'service' || open === true || connected.includes(id)
  }

  return {
    declare: (offerer) => void offerers.set(offerer.id, offerer),
    fallback(offerer) {
      if (!offerers.has(offerer.id)) offerers.set(offerer.id, offerer)
    },
    list: () => [...offerers.values()],
    find,
    usable,

    accountFor(kind, named) {
      const by = find(kind)?.by
      if (by?.where !== 'service') return undefined
      return named || quietly(() => by.accounts?.()[0])
    },
    whoOf: (offerer, account) => quietly(() => offerer.who?.(account)) || undefined,

    kinds: (connected) =>
      all()
        .filter(({ by, offer }) => !offer.soon && usable(by, connected))
        .map(({ kind }) => kind),

    byLink: () => notHereYet('byLink'),
    clear: () => offerers.clear(),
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
