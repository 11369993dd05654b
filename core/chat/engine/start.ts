import type { Engine } from '#packages/engine'
import { lines } from '../agent/state.ts'
import { bind, boundProviders } from './bound.ts'
import { chatOfThing } from './chats/chat-thing.ts'
import { providersOf } from './models/providers.ts'
import { useInChat } from './turns/about.ts'
import { loop as loopOf } from './turns/loop.ts'
import { orSoon } from './turns/soon.ts'
import type { ChatProviders, Chats } from './types.ts'

export async function start(e: Engine) {
  const providers = boundProviders() ?? providersOf(e)
  const loop = loopOf(e, providers, () => lines(e))
  bind({ loop, providers })

  const { chats } = loop
  e.things.onUse('chat', (thing, body) => useInChat(e, loop, thing, body))
  e.things.onDelete('chat', async ({ id }) => {
    const chat = chats.update(chatOfThing(id), { gone: e.store.now() })
    // A turn that deletes its own chat can only end after this.
    if (chat) await orSoon(loop.remove(chat))
  })

  // The lists of models may take a while, and none may be connected yet.
  givePick(providers, chats).catch(() => {})
  await loop.catchUp()
}

/** Gives the chats that have no model the picker’s. */
async function givePick({ chatModels }: ChatProviders, chats: Chats) {
  const { pick } = await chatModels()
  if (!pick.model) return
  for (const chat of chats.table.find(
    "coalesce(json_extract(json, '$.model'), '') = ''",
    [],
    'rowid',
    -1,
  )) {
    chats.update(chat.id, pick)
  }
}
