import { stat } from 'node:fs/promises'
import { input } from '#packages/media'
import { EVEN_SIDES, encodeVideo, SAME_DATE } from '../../encoding/encode-video.ts'
import type { LibraryItem } from '../../types/item.ts'
import type { MediaWork } from '../../types/job.ts'
import { compressPlan } from '../compress.ts'
import { sizeOf } from '../size-of.ts'
import { scaleTo } from './change-video.ts'
import { videoSource } from './video-source.ts'

/** The shorter side in pixels of what is made small without a target. */
const SMALL_SIDE = 1080
const SMALL = ['-crf', '26']

/** How much of the planned rate is tried in turn: the encoder may overshoot. */
const TRIES = [1, 0.85, 0.7]

/** Makes a video’s file smaller: under so many million bytes, or as far as it still looks good. */
export async function compressVideo(
  item: LibraryItem,
  megabytes: number | undefined,
  out: string,
  work: MediaWork,
): Promise<void> {
  const { file, seconds, sound } = await videoSource(item, work)

  async function encode(side: number, soundRate: string, quality: string[]) {
    const smaller = sizeOf(item).shorter > side ? `${scaleTo(item, side)},` : ''
    const picture = ['-map', '0:v:0', '-vf', `${smaller}${EVEN_SIDES},format=yuv420p`]
    const heard = sound ? ['-map', '0:a:0', '-c:a', 'aac', '-b:a', soundRate] : []
    const source = [...input(file), ...picture, ...heard, ...SAME_DATE]
    const processor = ['-c:v', 'libx264', '-preset', 'medium', ...quality]
    await encodeVideo(out, { source, seconds, encoder: { processor } }, work)
  }

  const sizeNow = async () => (await stat(out)).size
  if (!megabytes) {
    await encode(SMALL_SIDE, '128k', SMALL)
    // Phones’ own H.265 is often smaller than what comes of it here, and looks better.
    if ((await sizeNow()) >= (await stat(file)).size) {
      throw new Error("couldn't get it any smaller")
    }
    return
  }
  const { width, height } = sizeOf(item)
  const plan = compressPlan(seconds, width, height, megabytes)
  for (const share of TRIES) {
    if (!plan) break
    const rate = Math.floor(plan.rate * share)
    const most = ['-maxrate', `${Math.floor(rate * 1.2)}k`, '-bufsize', `${2 * rate}k`]
    await encode(plan.side, '96k', ['-b:v', `${rate}k`, ...most])
    if ((await sizeNow()) <= megabytes * 1_000_000) return
  }
  throw new Error(`couldn't get it under ${megabytes} MB; trim it first`)
}
