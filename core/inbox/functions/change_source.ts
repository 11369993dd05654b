import { z } from 'zod'
import { badInput, blocked, defineFunction } from '#packages/contracts'
import { inbox } from '../engine/bound.ts'
import { placeOf, setPlace } from '../engine/places/places.ts'
import { sourceCards } from '../engine/places/source-cards.ts'
import { servicesNow } from '../engine/views/services-now.ts'

/** The service, perhaps an account, and the place; a colon ends each but the last. */
const PLACE = /^[a-z][a-z0-9-]*:(?:[^\s:]+:)?[^\s:][^:]*$/

export const fn = defineFunction({
  name: 'inbox.change_source',
  tier: 'action',
  says: 'Switch whether Inbox reads a place (slack:#web, github:owner/repo); only the person’s own press may',
  input: z.object({ place: z.string(), on: z.boolean() }),
  effect: ['changes'],
  story: {
    doing: ({ place, on }) => `Switching ${place} ${on ? 'on' : 'off'} in Inbox`,
    done: (_, { summary }) => summary ?? 'Switched',
  },
  async run({ place: id, on }, { caller }) {
    if (!caller.user || caller.agent) {
      throw blocked(
        'Only you switch what Inbox reads, with your own press.',
        'Open Sources in Inbox.',
      )
    }
    if (!PLACE.test(id)) {
      throw badInput(
        'A place is written as Sources names it: slack:#web (every account), slack:acme:#web (one account), github:owner/repo, gmail:Inbox.',
      )
    }
    setPlace(id, on)
    inbox().e.events.emit({ kind: 'app', app: 'inbox', what: 'sources' })

    const { account, place } = placeOf(id)
    const where = account ? `${place} in ${account}` : place
    return {
      summary: on
        ? `Inbox reads ${where} from now`
        : `Inbox doesn’t read ${where} now; mentions of you still come in`,
      data: { readers: sourceCards(await servicesNow()) },
      open: '#/settings/accounts',
    }
  },
})
