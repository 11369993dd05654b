import { notBuilt } from '../state/not-built.ts'
import type { ItemKind, LibraryItem, NewItem } from '../types/item.ts'

export interface AdoptOptions {
  /** The file stays where it is. */
  copy?: boolean
  /** After it nothing is taken in. */
  signal?: AbortSignal
  /** Called with nothing waited for since the file came to its place: `job.setResult` goes here. */
  done?(item: LibraryItem): void
}

/** Takes a file into the Library’s folder as a new item. `file` is absolute. */
export async function adopt(
  file: string,
  kind: ItemKind,
  fields: NewItem = {},
  options: AdoptOptions = {},
): Promise<LibraryItem> {
  return notBuilt('adopt', file, kind, fields, options)
}
