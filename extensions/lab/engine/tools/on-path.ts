import { isAbsolute } from 'node:path'
import { findOnPath } from '#packages/os'

/** The full path of a program in the folders of a PATH; one that is a full path already stays as it is. */
export function onPath(name: string, path: string): string | null {
  return isAbsolute(name) ? name : findOnPath(name, { env: { PATH: path } })
}
