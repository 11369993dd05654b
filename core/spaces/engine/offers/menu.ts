import { present } from '#packages/contracts'
import type { Offerer, SpaceOffer } from '#packages/spaces'
import { spaces } from '../bound.ts'
import type { MenuGroup, MenuItem, OfferMenu } from '../types.ts'
import { accountsOf } from './accounts-of.ts'
import { counts } from './counts.ts'
import { offerersInOrder } from './in-order.ts'

type Here = ReturnType<typeof counts>

/** What can be put in a space; with one, how many of each it holds. */
export function menu(space?: string): OfferMenu {
  const here = counts(space)
  const groups = offerersInOrder().map((offerer) => menuGroup(offerer, here))
  const from = (where: Offerer['where']) => groups.filter((group) => group.where === where)
  const always = from('always')
  return {
    services: from('service').filter(({ connected }) => connected),
    // This computer’s files come first.
    always: [
      ...always.filter(({ id }) => id === 'files'),
      ...always.filter(({ id }) => id !== 'files'),
    ],
    apps: from('app'),
    later: from('service').filter(({ connected }) => !connected),
  }
}

function menuGroup(offerer: Offerer, here: Here): MenuGroup {
  const { e } = spaces()
  const { id, name, logo, where } = offerer
  const connected = e.spaces.offers.usable(offerer, e.connected())
  const accounts = where === 'service' && connected ? accountsOf(offerer) : []
  return present<MenuGroup>({
    id,
    name,
    logo,
    where,
    connected,
    who: where === 'service' && connected ? e.spaces.offers.whoOf(offerer) : undefined,
    accounts: accounts.length > 1 ? accounts.map((account) => ({ id: account })) : undefined,
    offers: offerer.offers.map((offer) => menuItem(offerer, offer, here)),
  })
}

function menuItem(offerer: Offerer, offer: SpaceOffer, here: Here): MenuItem {
  const { item, label, chip, noun, many, pick, typed, hint, card, same, thing, of } = offer
  const kind = `${of?.id ?? offerer.id}.${item}`
  return present<MenuItem>({
    kind,
    item,
    label,
    chip,
    noun,
    many,
    pick,
    typed,
    hint,
    card,
    same,
    thing,
    list: offer.list ? true : undefined,
    other: offer.other && { label: offer.other.label, placeholder: offer.other.placeholder },
    of: of?.name,
    soon: offer.soon || undefined,
    here: pick === 'things' ? thingsHere(thing, here) : (here.kinds.get(kind) ?? 0),
  })
}

function thingsHere(thing: SpaceOffer['thing'], { things }: Here) {
  const { app = '', kinds = [] } = thing ?? {}
  return kinds.reduce((sum, kind) => sum + (things.get(`${app}|${kind}`) ?? 0), 0)
}
