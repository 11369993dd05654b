import { badInput, missing } from '#packages/contracts'
import type { LibraryItem } from '../types/item.ts'
import { library } from './library.ts'

/** An item by its id or its thing’s. Throws 404 when there is none. */
export function itemOf(reference: string): LibraryItem {
  const item = library().get(idOf(reference))
  if (!item) throw missing('That isn’t in the Library any more.')
  return item
}

/** The item’s id in a reference to it. */
export function idOf(reference: string): string {
  return reference.replace(/^studio:/, '')
}

export function videoOf(reference: string): LibraryItem {
  const item = itemOf(reference)
  if (item.kind !== 'video') throw badInput('That isn’t a video.')
  return item
}

export function gifOf(reference: string): LibraryItem {
  const item = itemOf(reference)
  if (!isGif(item)) throw badInput('That isn’t a GIF.')
  return item
}

export function isGif({ kind, path }: Pick<LibraryItem, 'kind' | 'path'>): boolean {
  return kind === 'image' && path.toLowerCase().endsWith('.gif')
}
