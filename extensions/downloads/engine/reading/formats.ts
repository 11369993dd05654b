import { notBuilt } from '../state/not-built.ts'
import type { PageFormat, PageInfo } from '../types/info.ts'
import type { FoundRead, Sizes } from '../types/read.ts'
import type { Quality } from '../types/record.ts'

/** Each quality’s most pixels of height. */
export const HEIGHTS: Record<Quality, number | null> = { best: null, '1080p': 1080, '720p': 720 }

export const QUALITIES = ['best', '1080p', '720p'] as const satisfies readonly Quality[]

/** The video and the sound that a limit of height takes; a video with sound needs no other. */
export function pick(
  info: PageInfo,
  px: number | null,
): { video?: PageFormat; sound?: PageFormat } {
  return notBuilt('pick', info, px)
}

export function sizesOf(info: PageInfo): Sizes {
  return notBuilt('sizesOf', info)
}

/** What a link’s straight file is, and its ending without the dot; undefined for a page. */
export function directOf(
  info: PageInfo,
): { kind: NonNullable<FoundRead['file']>; ext: string } | undefined {
  return notBuilt('directOf', info)
}

export function hasVideo(info: PageInfo): boolean {
  return notBuilt('hasVideo', info)
}

/** What the site’s best sound is saved as. */
export function soundExtOf(info: PageInfo): 'm4a' | 'mp3' {
  return notBuilt('soundExtOf', info)
}

/**
 * What a quality saves of this link: "file", "sound", or the label of a height. Two qualities that
 * give one height have one choice.
 */
export function choiceOf(info: PageInfo, quality: Quality | 'sound'): string {
  return notBuilt('choiceOf', info, quality)
}
