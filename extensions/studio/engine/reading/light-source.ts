import { existsSync } from 'node:fs'
import { fileOf } from '../library/file-of.ts'
import { proxyPath } from '../state/paths.ts'
import type { LibraryItem } from '../types/item.ts'

/** The file to read a video’s frames from for strips and stills: its preview loop, if it has one. */
export function lightSource(item: LibraryItem): string {
  const loop = proxyPath(item.id)
  return item.proxy && existsSync(loop) ? loop : fileOf(item)
}
