import { type Ask, type AskFields, isRecord, present } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import type { ChatRecord } from '../chats/rows.ts'
import type { CardOffer, NoOffer, OfferArgs } from './cards.ts'
import { CARDS } from './cards.ts'

export const ONE_WAITS: NoOffer = {
  not: 'Not run: a card already waits for the person’s press here; one at a time. Reply in words, or wait for that one.',
}

/**
 * The card that the agent may offer in a chat now. The person’s Not now holds for good there, and
 * one card waits at a time. `openAsks` gives the asks that wait in a chat.
 */
export function offer(
  e: Engine,
  chat: Pick<ChatRecord, 'id' | 'declined'>,
  args: OfferArgs,
  openAsks: (chat: string) => readonly Ask[],
): CardOffer | NoOffer {
  const card = offered(e, args)
  if ('not' in card) return card
  if (chat.declined?.includes(card.key)) {
    return {
      not: `Not run: the person said Not now to ${card.name} in this chat. Say in words that it isn’t there and where to set it up (${placeInWords(card)}); don’t offer it again here.`,
    }
  }
  if (openAsks(chat.id).some(({ card }) => isRecord(card) && card.element)) {
    return ONE_WAITS
  }
  return card
}

/** The card for the arguments, in whichever chat. */
export function offered(e: Engine, args: OfferArgs): CardOffer | NoOffer {
  return CARDS[elementOf(args)](e, args)
}

/** The ask with which the window shows the card. */
export function askOf(card: CardOffer, args: OfferArgs): AskFields {
  const element = elementOf(args)
  const { connector, helper, provider, place, why } = args
  const { name, logo, title, ink, open, warn } = card
  const isOurs = element === 'open' || element === 'device'
  return present({
    who: isOurs ? undefined : { name, logo },
    title,
    sub: why,
    warn,
    card: present({
      element,
      connector,
      helper,
      provider,
      place,
      why,
      open,
    }),
    answers: [
      { value: 'go', label: ink, kind: 'go' },
      { value: 'not-now', label: 'Not now', kind: 'quiet' },
    ],
  })
}

/** Waits as long as it takes: true once the setup is done, false once the work is stopped. */
export function until(
  { events }: Pick<Engine, 'events'>,
  ready: () => boolean,
  stopped: () => boolean,
): Promise<boolean> {
  return new Promise((resolve) => {
    const settled = () => {
      const done = ready()
      if (!done && !stopped()) return false
      resolve(done)
      return true
    }
    if (settled()) return
    const leave = events.subscribe(() => {
      if (settled()) leave()
    })
  })
}

/** Any other element opens a place. */
function elementOf({ element }: OfferArgs): keyof typeof CARDS {
  return Object.hasOwn(CARDS, element) ? (element as keyof typeof CARDS) : 'open'
}

/** Where its setup is, as the person finds it. */
function placeInWords({ name, open }: CardOffer): string {
  if (open.startsWith('#/settings/accounts')) return 'Settings › Accounts'
  return open === '#/tessary/add' ? 'Add a device, on their island' : name
}
