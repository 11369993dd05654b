import { present } from '#packages/contracts'
import type { MenuGroup, MenuItem, OffersInWords } from '../types.ts'
import { menu } from './menu.ts'

/** The menu as models read it. */
export function offersInWords(space?: string): OffersInWords {
  const { services, always, apps, later } = menu(space)
  return {
    connected: services.map(groupInWords),
    always: always.map(groupInWords),
    apps: apps.map(groupInWords),
    notConnected: later.map(({ name, offers }) => ({
      from: name,
      offers: offers.map(({ label, soon }) => (soon ? `${label} (soon)` : label)),
    })),
  }
}

function groupInWords({ name, who, accounts, offers }: MenuGroup) {
  return present({
    from: name,
    account: who,
    accounts: accounts?.map(({ id }) => id),
    offers: offers.map(itemInWords),
  })
}

function itemInWords({ kind, label, card, pick, soon, here }: MenuItem) {
  return present({
    kind,
    add: label,
    gets: card,
    picks: pick === 'things' ? 'claims a thing from the app' : pick,
    soon,
    here: here || undefined,
  })
}
