import { notBuilt } from '../state/not-built.ts'
import type { PageInfo } from '../types/info.ts'

/** By which earlier saves of one video, sound or file are found. Plain files also go by their link. */
export function keyOf(info: PageInfo, link: string): string {
  return notBuilt('keyOf', info, link)
}

export function playlistKeyOf(playlist: PageInfo): string {
  return notBuilt('playlistKeyOf', playlist)
}
