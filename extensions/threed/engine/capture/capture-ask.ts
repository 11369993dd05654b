import { extname } from 'node:path'
import type { CaptureInput } from '../types/capture.ts'
import type { CaptureLevel, FromMac, ThreedModel } from '../types/model.ts'

const PHOTO = /^\.(heic|heif|jpe?g|png)$/i
const VIDEO = /^\.(mov|mp4|m4v)$/i

/** Where a model’s folder has the photos that it was captured from. */
export const PHOTOS = 'made-from/photos'

/** What is to be captured: a video, else photos, else what its model was captured from before. */
export interface CaptureAsk {
  photos: string[]
  video?: string
  /** A file that is neither, or a second video. */
  hasOthers: boolean
  again?: FromMac
  level: CaptureLevel
}

export function captureAsk(input: CaptureInput, model?: ThreedModel): CaptureAsk {
  const files = [...(input.photos ?? []), ...(input.video ? [input.video] : [])]
  const photos = files.filter((path) => PHOTO.test(extname(path)))
  const videos = files.filter((path) => VIDEO.test(extname(path)))
  const [video] = videos
  const isNew = photos.length > 0 || video !== undefined
  const again = !isNew && model?.from.kind === 'mac' ? model.from : undefined
  return {
    photos,
    video,
    hasOthers: photos.length + Math.min(1, videos.length) < files.length,
    again,
    level: input.level ?? again?.level ?? 'good',
  }
}
