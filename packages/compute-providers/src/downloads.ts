import { notBuilt } from './not-built.ts'
import type { Download, Pin } from './types.ts'

/** Fetches over https alone. */
export async function fetchDownload(...[url, to, onBytes]: Parameters<Download>): Promise<void> {
  notBuilt('fetchDownload', url, to, onBytes)
}

/** Makes sure that `to` holds the pinned file. `say` hears each tenth once. */
export async function getPinned(
  pin: Pin,
  to: string,
  download: Download,
  say: (line: string) => void,
): Promise<void> {
  notBuilt('getPinned', pin, to, download, say)
}
