import { norm, type Offer } from '#packages/models'

/** The offer that a text means: its id first, then its name as lists show it. */
export function findOffer(offers: readonly Offer[], said: string): Offer | undefined {
  const id = said.toLowerCase()
  return (
    offers.find((offer) => offer.id === said) ??
    offers.find((offer) => offer.id.toLowerCase() === id) ??
    offers.find((offer) => sameName(offer.name, said))
  )
}

/** Only letters and digits count, and their case doesn’t; a name without any must be the same. */
export function sameName(one: string, other: string): boolean {
  return one === other || (norm(one) !== '' && norm(one) === norm(other))
}

/** The three offers that hold the most pieces of a text that none of them answers to. */
export function closeOffers(offers: readonly Offer[], said: string): Offer[] {
  const pieces = said
    .toLowerCase()
    .split(/[^a-z0-9.]+/)
    .filter((piece) => piece.length > 1)
  return offers
    .map((offer) => {
      const name = `${offer.id} ${offer.name}`.toLowerCase()
      return { offer, score: pieces.filter((piece) => name.includes(piece)).length }
    })
    .filter(({ score }) => score > 0)
    .toSorted((a, b) => b.score - a.score)
    .slice(0, 3)
    .map(({ offer }) => offer)
}
