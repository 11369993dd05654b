import { studio } from '../state/studio.ts'
import type { LibraryItem } from '../types/item.ts'
import { thingOf } from './thing-of.ts'

/**
 * Keeps an item’s thing in step: other apps find what is in the Library, under its title. Whoever has
 * read the thing hands it in.
 */
export function register(item: LibraryItem, before = studio().e.things.get(`studio:${item.id}`)) {
  const { e } = studio()
  const thing = thingOf(item)
  if (item.state) {
    if (before) {
      e.things.remove(thing.id).catch((error) => {
        e.log(`studio: ${thing.id} couldn’t be taken off the list of things`, error)
      })
    }
    return
  }
  if (before?.title !== thing.title || before.kind !== thing.kind) e.things.add(thing)
}
