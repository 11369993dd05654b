import { notBuilt } from '../state/not-built.ts'

/** Moves an item to the Trash. */
export async function trashItem(item: string): Promise<void> {
  return notBuilt('trashItem', item)
}

/** Fails with “A file already exists where it was.” */
export async function restoreItem(item: string): Promise<void> {
  return notBuilt('restoreItem', item)
}

/** Deletes these items for good: the ones that the person was asked about, if they are still there. */
export async function emptyTrash(items: string[]): Promise<{ deleted: number; bytes: number }> {
  return notBuilt('emptyTrash', items)
}
