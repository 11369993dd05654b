import { notBuilt } from '../state/not-built.ts'
import type { MadeBy, Making } from '../types/conversion.ts'
import type { VideoTo } from '../ways/formats.ts'
import type { Trim } from './trim-args.ts'

/** The most pixels of a video’s short side. */
export const VIDEO_SIZES = { '1080p': 1080, '720p': 720 } as const

export interface VideoOptions extends Trim {
  to: VideoTo
  size?: keyof typeof VIDEO_SIZES
}

export async function makeVideo(making: Making, options: VideoOptions): Promise<MadeBy> {
  return notBuilt('makeVideo', making, options)
}
