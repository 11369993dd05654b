import { notBuilt } from '../state/not-built.ts'
import type { ItemKind, LibraryItem, NewItem } from '../types/item.ts'

/** Lists a file that lies in its place already. `path` is as records hold it. */
export function insertItem(path: string, kind: ItemKind, fields: NewItem = {}): LibraryItem {
  return notBuilt('insertItem', path, kind, fields)
}
