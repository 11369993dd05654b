import { z } from 'zod'
import { defineFunction, present } from '#packages/contracts'
import { type SourceCard, sourceCards } from '../engine/places/source-cards.ts'
import { servicesNow } from '../engine/views/services-now.ts'

export const fn = defineFunction({
  name: 'inbox.list_sources',
  tier: 'read',
  says: 'What Inbox reads: every connected service and account, its places (channels, repositories, labels), which of them are on, and what failed',
  input: z.object({}),
  effect: ['reads'],
  story: {
    doing: () => 'Reading what Inbox reads',
    done: (_, { summary }) => summary ?? 'Read the sources',
  },
  async run() {
    const readers = sourceCards(await servicesNow())
    const on = readers.flatMap(({ places }) => places.filter((place) => place.on))
    const accounts = readers.flatMap(({ service, account, who, failed }) =>
      account ? present({ service, account, who, failed }) : [],
    )
    return {
      summary: readers.map(inWords).join(', ') || 'Inbox reads nothing yet',
      data: { readers, on: on.map(({ id }) => id), accounts },
      open: '#/settings/accounts',
    }
  },
})

function inWords({ name, account, failed, on }: SourceCard) {
  return `${name}${account ? ` (${account})` : ''} · ${failed ? `stopped: ${failed}` : `${on} on`}`
}
