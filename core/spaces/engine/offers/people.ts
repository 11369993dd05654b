import { present } from '#packages/contracts'
import { type FoundOffer, type OfferRow, rowsOf } from '#packages/spaces'
import { spaces } from '../bound.ts'
import { foundations } from '../sources/foundations.ts'
import type { FoundPerson, PeopleAnswer } from '../types.ts'
import { callList } from './call-list.ts'
import { offerersInOrder } from './in-order.ts'

/** One person’s places in all connected services. */
export async function people(space: string, typed: string): Promise<PeopleAnswer> {
  const { e } = spaces()
  const connected = e.connected()
  const searched = offerersInOrder().flatMap(personOffers)
  const from = searched.map(({ kind, by, offer }) =>
    present({
      kind,
      ...shownAs({ by, offer }),
      connected: e.spaces.offers.usable(by, connected),
      byEmail: offer.row !== undefined && offer.row.address === offer.row.email,
      typed: offer.typed,
    }),
  )
  const words = typed.trim()
  if (!words) return { people: [], from }

  const byPerson = new Map<string, FoundPerson>()
  for (const one of searched) {
    if (!one.offer.list || !e.spaces.offers.usable(one.by, connected)) continue
    const account = e.spaces.offers.accountFor(one.kind)
    const card = await callList(one.offer, { words, account })
    if (card.state === 'failed') continue
    for (const row of rowsOf(one.offer, card.data)) addPlace(byPerson, one, row, account)
  }

  const placeKeys = new Set(foundations().sources.list(space).map(placeKey))
  for (const { places } of byPerson.values()) {
    for (const place of places) place.here = placeKeys.has(placeKey(place))
  }
  const byPlaces = [...byPerson.values()].sort(
    (one, other) => other.places.length - one.places.length,
  )
  return { people: byPlaces, from }
}

function personOffers(by: FoundOffer['by']): FoundOffer[] {
  return by.offers
    .filter(({ same, soon }) => same === 'person' && !soon)
    .map((offer) => ({ kind: `${offerOwner({ by, offer })}.${offer.item}`, by, offer }))
}

/** A person is known by their email address, where a service gives one. */
function addPlace(
  found: Map<string, FoundPerson>,
  { kind, by, offer }: FoundOffer,
  { address, title, line, email }: OfferRow,
  account?: string,
) {
  const key = email ?? `${kind}|${address}`
  const { pic: known, ...person } = found.get(key) ?? { key, name: title, line: '', places: [] }
  const pic =
    known ??
    spaces().e.people.pictureFor(offerOwner({ by, offer }), { id: address, handle: address, email })
  const place = { kind, ...shownAs({ by, offer }), address, account, here: false }
  found.set(
    key,
    present<FoundPerson>({
      ...person,
      line: person.line || line,
      email,
      pic,
      places: [...person.places, present(place)],
    }),
  )
}

function offerOwner({ by, offer }: Pick<FoundOffer, 'by' | 'offer'>) {
  return offer.of?.id ?? by.id
}

/** A service within its connector stands for itself: Gmail within Google. */
function shownAs({ by, offer }: Pick<FoundOffer, 'by' | 'offer'>) {
  const { name, logo } = offer.of ?? by
  return { name, logo }
}

function placeKey({
  kind,
  address,
  account = '',
}: {
  kind: string
  address: string
  account?: string
}) {
  return [kind, address, account].join('|')
}
