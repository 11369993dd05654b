import { existsSync, statSync } from 'node:fs'
import { homedir } from 'node:os'
import { join, resolve } from 'node:path'

/** A path as people type it, with "~" for their home folder. */
export function fullPath(path: string): string {
  const cleanPath = path.trim()
  return resolve(/^~(?=$|[/\\])/.test(cleanPath) ? join(homedir(), cleanPath.slice(1)) : cleanPath)
}

export function isFolder(path: string): boolean {
  return existsSync(path) && statSync(path).isDirectory()
}

export function isFile(path: string): boolean {
  return existsSync(path) && statSync(path).isFile()
}

/** Of a link, for its name; a text that isn’t one stays as it is. */
export function hostOf(link: string): string {
  return URL.canParse(link) ? new URL(link).host.replace(/^www\./, '') : link
}
