import { parse } from 'node:path'
import type { LibraryItem } from '../types/item.ts'

/** What the window calls an item. */
export function nameOf({ title, path }: Pick<LibraryItem, 'title' | 'path'>): string {
  return title || titleOf(path)
}

/** An item’s title from its file’s name. */
export function titleOf(file: string): string {
  return parse(file).name
}
