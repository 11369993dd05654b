import { present } from '#packages/contracts'
import { makeId } from '#packages/store'
import { absOf } from '../state/paths.ts'
import { changed, studio } from '../state/studio.ts'
import type { ItemKind, ItemOrigin, LibraryItem, NewItem } from '../types/item.ts'
import { fileFacts } from './file-facts.ts'
import { library } from './library.ts'
import { titleOf } from './name-of.ts'
import { register } from './register.ts'

/** Where an item comes from that no other app brought. */
const OWN: ItemOrigin = { app: 'studio', label: 'Added in Studio' }

/**
 * Lists a file that lies in its place already. `path` is as records hold it; the file’s size and time
 * are read unless they come along.
 */
export function insertItem(path: string, kind: ItemKind, fields: NewItem = {}): LibraryItem {
  const isClip = fields.parent !== undefined
  const item: LibraryItem = {
    id: makeId('it'),
    kind,
    title: titleOf(path),
    path,
    ...(fields.bytes === undefined ? fileFacts(absOf(path)) : {}),
    from: OWN,
    at: studio().e.store.now(),
    source: isClip ? 'clip' : 'original',
    split: isClip || kind !== 'video' ? 'none' : 'unknown',
    ...present(fields),
  }
  // Whoever hears of it may throw, and then there is no item.
  library().batch(() => {
    register(library().add(item))
  })
  changed('items', item.id)
  return item
}
