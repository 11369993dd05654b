import type { Engine } from '#packages/engine'
import type { Services } from './types.ts'

/** What they offer can be had without an account. */
const OPEN = ['huggingface']

/** Tells Spaces what each service, and each connector without accounts, can put in a space. */
export function declareOffers({ spaces, known }: Engine, { catalogue, accountIds, who }: Services) {
  for (const { id, name, spaces: offers } of catalogue.list()) {
    if (!offers.length) continue
    spaces.offers.declare({
      id,
      name,
      logo: id,
      where: 'service',
      offers,
      ...(OPEN.includes(id) ? { open: true } : {}),
      accounts: () => accountIds(id) ?? [],
      who: (account) => who(id, account),
    })
  }
  for (const { id, identity, ways, offers = [] } of known.connectors) {
    if (ways.length || !offers.length) continue
    spaces.offers.declare({ id, name: identity.name, logo: id, where: 'always', offers })
  }
}
