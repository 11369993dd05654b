import { modelIndex } from '../facts/matching.ts'
import { modelOf } from '../facts/model-of.ts'
import type { ListedModel, Listing, TokenRates } from '../facts/types.ts'
import { WORTH } from '../facts/worth.ts'
import { PICK_SEEDS } from '../library/seeds.ts'
import type { Offer, ProviderDef } from './types.ts'

const WORTH_BY_ID = new Map(WORTH.map((line) => [line.id, line]))

/** A model of OpenRouter’s listing as an offer; undefined when nothing here can use it. */
export function listedOffer(listed: ListedModel): Offer | undefined {
  const model = modelOf(listed, PICK_SEEDS.get(listed.id), WORTH_BY_ID.get(listed.id))
  if (!model) return undefined
  const { id, name, section, maker, logo, takes, makes, price, tokens, worth, ...facts } = model
  return {
    id,
    name,
    section,
    maker,
    logo,
    takes,
    makes,
    price,
    ...(tokens && { tokens }),
    created: listed.created,
    facts,
    ...(worth && { worth }),
  }
}

/** A maker’s own model that the listing doesn’t know. */
export function bareOffer({ id: maker, name: makerName }: ProviderDef, id: string): Offer {
  return {
    id,
    name: id,
    section: 'text',
    maker: { id: maker, name: makerName },
    logo: maker,
    takes: ['words'],
    makes: ['words'],
    price: null,
  }
}

/** A listed model’s rates; undefined when they depend on the model that it routes to (-1). */
export function ratesOf(listed: ListedModel | undefined): TokenRates | undefined {
  const { prompt = -1, completion = 0 } = listed?.pricing ?? {}
  return prompt < 0 ? undefined : { in: prompt, out: completion }
}

/** The newest first; those of unknown age come last. */
export function newestFirst(offers: Offer[]): Offer[] {
  return offers.toSorted((a, b) => (b.created ?? -1) - (a.created ?? -1))
}

/**
 * A maker’s model in OpenRouter’s listing, by the id that the maker’s own service calls it: a
 * date or other separators in it don’t count. Without a maker only the very id is found.
 */
export function listedLike(
  listing: Listing,
  maker: string | undefined,
  id: string,
): ListedModel | undefined {
  const fullId = `${maker}/${id}`
  const exact = listing
    .get()
    .models.find((model) => model.id === id || (maker && model.id === fullId))
  if (exact || !maker) return exact
  return listing.snapshot().find((model) => model.id === fullId) ?? indexOf(listing)(maker, id)
}

/** An engine’s index lasts as long as its listing, and until that is read again. */
const indexes = new WeakMap<Listing, { at: number; named: ListedIndex }>()
type ListedIndex = ReturnType<typeof modelIndex<ListedModel>>

function indexOf(listing: Listing) {
  const { at, models } = listing.get()
  const lastIndex = indexes.get(listing)
  if (lastIndex?.at === at) return lastIndex.named
  const index = modelIndex(
    [...models, ...listing.snapshot()],
    ({ id }) => id.split('/', 1)[0] ?? '',
  )
  indexes.set(listing, { at, named: index })
  return index
}
