import { notBuilt } from '../state/not-built.ts'
import type { PageInfo } from '../types/info.ts'
import type { FoundRead, OtherRead } from '../types/read.ts'

export interface FoundExtra {
  playlist?: PageInfo
  /** Bytes per second that the site sent last. */
  speed?: number
  /** The language of subtitles to put first; the person’s own when absent. */
  want?: string
  saved?: FoundRead['saved']
}

/** What a link holds, worked out of its info. */
export function foundOf(
  link: string,
  info: PageInfo,
  extra: FoundExtra = {},
): FoundRead | (OtherRead & { state: 'live' }) {
  return notBuilt('foundOf', link, info, extra)
}

export function isLive(info: PageInfo): boolean {
  return notBuilt('isLive', info)
}

/** When it was posted. */
export function postedOf(info: PageInfo): number | undefined {
  return notBuilt('postedOf', info)
}

export function whoOf(info: PageInfo): string | undefined {
  return notBuilt('whoOf', info)
}

/** A title on one line; empty when nothing is left of it. */
export function plainTitle(title: string | null | undefined): string {
  return notBuilt('plainTitle', title)
}
