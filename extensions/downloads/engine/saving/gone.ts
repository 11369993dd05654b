import { notBuilt } from '../state/not-built.ts'

/** Takes off the list what the Library no longer has; `item` is a Library item’s id. */
export function goneFromLibrary(item: string) {
  return notBuilt('goneFromLibrary', item)
}
