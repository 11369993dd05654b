import { perEngine } from '#packages/engine'
import { deleting } from './chats/deleting.ts'
import { home } from './home.ts'
import { offering } from './offers/offer-card.ts'
import { loop as loopOf } from './turns/loop.ts'
import { undoing } from './turns/undo.ts'

export type ChatApp = ReturnType<typeof bound>

/**
 * The chat app of the engine in hand. Only routes, functions and the app’s own start read it; all
 * below them is given what it needs.
 */
export const bound = perEngine((e) => {
  const loop = loopOf(e)
  return {
    e,
    loop,
    readHome: home(e, loop.chats),
    undo: undoing(e, loop),
    deleteWithUndo: deleting(e, loop),
    offerCard: offering(e, loop.chats),
  }
})
