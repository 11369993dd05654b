import { createHash } from 'node:crypto'
import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { ffmpeg, fixed, input, run } from '#packages/media'
import { writeFrame } from '../reading/write-frame.ts'
import { hooks } from '../state/hooks.ts'
import { madeOnce } from '../state/make-once.ts'
import { studio } from '../state/studio.ts'
import type { FitSource } from './fit-source.ts'

/** Seconds of a clip that are shown. */
const LONGEST = '20'

/** The pixels of the shorter side of a clip as it is, at most. */
const LARGEST = 720

/** The path of a clip’s beginning as the model would get it. */
export async function fittedClip(source: FitSource): Promise<string> {
  const filter = previewFilter(source)
  const clip = await fitPreviewFile(source, [filter], '.mp4')
  const picture = ['-t', LONGEST, '-an', '-vf', filter, '-c:v', 'libx264', '-preset', 'veryfast']
  const pace = ['-crf', '28', '-threads', '2', '-movflags', '+faststart']
  return madeOnce(clip, (out) => run(ffmpeg('-y', ...input(source.path), ...picture, ...pace, out)))
}

/** The path of one of its frames, as it is or as the model would get it. */
export async function fittedFrame(source: FitSource, side: 'before' | 'after'): Promise<string> {
  const at = Math.min(1, 0.3 * source.seconds)
  const filter = side === 'before' ? smaller(source) : previewFilter(source)
  const still = await fitPreviewFile(source, [filter, fixed(at, 3)], '.jpg')
  return madeOnce(still, (out) => writeFrame(source.path, out, { at, filter }))
}

function previewFilter({ plan }: FitSource): string {
  return hooks.clipFilter(plan) ?? `scale=${plan.w}:${plan.h},format=yuv420p`
}

function smaller({ width, height }: FitSource): string {
  const size = hooks.fitVideo(width, height, LARGEST) ?? { width, height }
  return `scale=${size.width}:${size.height}`
}

/** In the cache, under a name that changes with the clip’s file and with what is done to it. */
async function fitPreviewFile(
  { id, path }: FitSource,
  made: string[],
  ending: string,
): Promise<string> {
  const { size, mtimeMs } = await stat(path)
  const facts = JSON.stringify([path, size, mtimeMs, ...made])
  const key = createHash('sha256').update(facts).digest('hex').slice(0, 16)
  return join(studio().dirs.fit, `${id}-${key}${ending}`)
}
