import { isAbsolute, relative, resolve } from 'node:path'

/** A path as people read it: from the working folder where it lies inside it. */
export function shownIn(folder: string, path: string): string {
  const inside = relative(folder, resolve(folder, path))
  return inside && !isAbsolute(inside) && !/^\.\.([/\\]|$)/.test(inside) ? inside : path
}
