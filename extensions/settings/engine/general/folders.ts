import { notHereYet } from '../not-here-yet.ts'
import type { FolderRow } from '../types.ts'

/** The work folder in use. */
export async function workFolder(): Promise<FolderRow> {
  return notHereYet('workFolder')
}

/** Opens one in the file manager. */
export async function show(_which: 'home' | 'work' | 'downloads'): Promise<string> {
  return notHereYet('show')
}

export function forgetSizes(): void {
  notHereYet('forgetSizes')
}
