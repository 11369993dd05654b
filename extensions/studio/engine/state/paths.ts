import { isAbsolute, join, relative, sep } from 'node:path'
import { within } from '#packages/os'
import { studio } from './studio.ts'

/** A path as records hold it: from the work folder with "/", or absolute outside it. */
export function relOf(path: string): string {
  const { work } = studio().dirs
  return within(path, work) ? relative(work, path).replaceAll(sep, '/') : path
}

export function absOf(path: string): string {
  return isAbsolute(path) ? path : join(studio().dirs.work, path)
}

/** Where an item’s thumbnail lies, once it is made. */
export function thumbPath(item: string): string {
  return join(studio().dirs.thumbs, `${item}.jpg`)
}

/** Its large preview. */
export function previewPath(item: string): string {
  return join(studio().dirs.previews, `${item}.jpg`)
}

/** A video’s small silent loop. */
export function proxyPath(item: string): string {
  return join(studio().dirs.proxies, `${item}.mp4`)
}
