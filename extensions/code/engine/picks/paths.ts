import { notHereYet } from '../not-here-yet.ts'
import type { CodeProject } from '../types.ts'

/** The person’s home written "~", as Code shows every path. */
export function shownPath(_path: string): string {
  return notHereYet('shownPath')
}

/** Trimmed and absolute; a leading "~" is the person’s home. */
export function fullPath(_path: string): string {
  return notHereYet('fullPath')
}

/** Checks one more folder for a project’s helper. */
export function folderOf(_path: string, _project: CodeProject): string {
  return notHereYet('folderOf')
}

/** Checks what is sent with words, and tells pictures from other files. */
export function attachOf(_paths: readonly string[]): { files: string[]; images: string[] } {
  return notHereYet('attachOf')
}
