import { basename, dirname, isAbsolute } from 'node:path'
import { nameOf } from '../library/name-of.ts'
import type { LibraryItem } from '../types/item.ts'

/** Under which folders the window files an item: two names at most. `parent` is what it was cut from. */
export function shelfFolder(item: LibraryItem, parent?: LibraryItem): string[] {
  return shelfPath(item, parent).filter(Boolean).slice(0, 2)
}

function shelfPath(item: LibraryItem, parent: LibraryItem | undefined): string[] {
  const { from, made, source, folder, path } = item
  if (from?.app === 'downloads') return ['Downloads']
  if (made) return ['Made in Studio', made.name]
  if (source === 'montage') return ['Montages']
  if (item.parent || source === 'clip') return ['Clips', parent ? nameOf(parent) : '']
  if (folder) return folder.split('/')
  if (isAbsolute(path)) return [basename(dirname(path))]
  const names = path.split('/').slice(0, -1)
  const isInLibrary = names[0] === 'Studio' && names[1] === 'Library'
  // There the folders of years and months say nothing that its date doesn’t.
  return isInLibrary ? names.slice(2).filter((name) => !/^\d+$/.test(name)) : names
}
