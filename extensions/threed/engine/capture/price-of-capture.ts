import { count as countOf, present } from '#packages/contracts'
import { mustModel } from '../models/records.ts'
import { LEVEL_NAME } from '../models/words.ts'
import type { CaptureInput, CapturePrice } from '../types/capture.ts'
import { captureAsk } from './capture-ask.ts'
import { levelsFor, minutesOf } from './levels.ts'
import { captureCheap } from './tool-now.ts'

export const FEWEST = 20
export const MOST = 200

/** What a capture takes; it costs nothing. What stops it is said in `refusal`, never thrown. */
export async function priceOfCapture(input: CaptureInput): Promise<CapturePrice> {
  const model = input.model ? mustModel(input.model) : undefined
  const { photos, video, hasOthers, again, level } = captureAsk(input, model)
  const isVideo = Boolean(again ? again.video : video)
  // Photos beside a video aren’t used.
  const count = again ? (again.count ?? 0) : isVideo ? 0 : photos.length

  const refusal = hasOthers
    ? 'From many photos takes photos (HEIC, JPEG or PNG) or one video (MOV or MP4).'
    : refusalOfPhotos(count, isVideo)
  const mac = await captureCheap()
  return present<CapturePrice>({
    count,
    video: isVideo,
    level,
    levels: levelsFor(count, isVideo),
    line: `Free · on this Mac · ${minutesOf(level, count, isVideo)} at ${LEVEL_NAME[level]} · ${whatWords(count, isVideo)}`,
    refusal: refusal ?? (mac.ok ? undefined : mac.line),
    fix: refusal || mac.ok ? undefined : mac.fix,
  })
}

function refusalOfPhotos(count: number, isVideo: boolean) {
  if (isVideo) return undefined
  if (count === 0) {
    return `Attach ${FEWEST} to ${MOST} photos of one thing, all the way around, or a slow video of it.`
  }
  if (count < FEWEST) {
    return `From many photos takes ${FEWEST} photos at least, all the way around: ${count} attached.`
  }
  return count > MOST
    ? `From many photos takes ${MOST} photos at most: ${count} attached.`
    : undefined
}

function whatWords(count: number, isVideo: boolean) {
  if (!isVideo) return countOf(count, 'photo')
  return count ? `a video, ${count} frames` : 'a video, cut into frames first'
}
