import { perEngine } from '#packages/engine'
import { lines } from '../agent/state.ts'
import { deleting } from './chats/deleting.ts'
import { home } from './home.ts'
import { providersOf } from './models/providers.ts'
import { offering } from './offers/offer-card.ts'
import { loop as loopOf } from './turns/loop.ts'
import { undoing } from './turns/undo.ts'

export type ChatApp = ReturnType<typeof bound>

/**
 * The chat app of the engine in hand. Only routes, functions and the app’s own start read it; all
 * below them is given what it needs.
 */
export const bound = perEngine((e) => {
  const providers = providersOf(e)
  const loop = loopOf(e, providers, () => lines(e))
  return {
    e,
    providers,
    loop,
    readHome: home(e, providers, loop.chats),
    undo: undoing(e, loop),
    deleteWithUndo: deleting(e, loop),
    offerCard: offering(e, loop.chats),
  }
})
