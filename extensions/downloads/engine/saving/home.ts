import { notBuilt } from '../state/not-built.ts'
import type { DownloadsHome } from '../types/view.ts'

/** All that the screen shows. The window asks at each progress, so only what is shown is read. */
export function home(): DownloadsHome {
  return notBuilt('home')
}
