import { posix } from 'node:path'

/** A path within a folder, without detours; undefined for one that is absolute or climbs out. */
export function plainWay(path: string): string | undefined {
  const way = posix.normalize(path.replaceAll('\\', '/'))
  const isInside = !posix.isAbsolute(way) && !/^\.\.?(?:\/|$)/.test(way) && !way.includes('\0')
  return isInside ? way : undefined
}
