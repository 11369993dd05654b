import type { Thing, UseAnswer } from '#packages/contracts'
import { idOf } from '../library/item-of.ts'
import { library } from '../library/library.ts'
import { nameOf } from '../library/name-of.ts'
import type { LibraryItem } from '../types/item.ts'

/** Says what Studio does with a thing that it is handed, and where. */
export function take(thing: Thing): UseAnswer {
  const item = itemOfThing(thing)
  if (!item || item.state) return { said: 'Studio takes pictures and videos from your Library.' }
  const { id, kind } = item
  const name = nameOf(item)
  if (kind === 'image') {
    return { said: `Ready in Make: a video from ${name}`, open: `#/studio/make/from/${id}` }
  }
  if (kind === 'video') {
    return { said: `Ready to cut in Studio: ${name}`, open: `#/studio/item/${id}/edit` }
  }
  return { said: `It is in your Library: ${name}`, open: `#/studio/item/${id}` }
}

/** Other apps’ things are none, and neither are the results of making that nobody kept. */
export function itemOfThing({ id, app }: Pick<Thing, 'id' | 'app'>): LibraryItem | undefined {
  return app === 'studio' ? library().get(idOf(id)) : undefined
}
