import { notBuilt } from '../state/not-built.ts'
import type { InstallState, InstallWay, WaysHere } from '../types/catalogue.ts'
import type { PlayView, ScreenSize } from '../types/play.ts'
import type { OwnWay } from '../types/shelf.ts'

export interface InstallAnswer {
  way: InstallWay
  /** A page to open: nothing was started. */
  link?: string
  /** The session in which it installs. */
  view?: PlayView
  /** It was installing before. */
  already?: true
}

/** Installs a tool by one of its ways here, the first when none is named. */
export async function install(
  id: string,
  options: ScreenSize & { way?: string } = {},
): Promise<InstallAnswer> {
  return notBuilt('install', id, options)
}

export async function waysFor(id: string): Promise<WaysHere> {
  return notBuilt('waysFor', id)
}

export function installOf(id: string): InstallState | undefined {
  return notBuilt('installOf', id)
}

export function installsGoing(): InstallState[] {
  return notBuilt('installsGoing')
}

/** The person’s own way: a link, or the words that install it. Blanks remove it. */
export function setToolWay(id: string, words: string): OwnWay | undefined {
  return notBuilt('setToolWay', id, words)
}
