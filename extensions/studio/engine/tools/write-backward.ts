import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fixed, input } from '#packages/media'
import { EVEN_SIDES, encodeVideo } from '../encoding/encode-video.ts'
import { NoFrame } from '../reading/write-frame.ts'
import type { LibraryItem } from '../types/item.ts'
import type { MediaWork } from '../types/job.ts'
import { partOf } from './part-of.ts'
import { asLongAs } from './repeat-loop.ts'
import { sizeOf } from './size-of.ts'
import type { VideoSource } from './video-source.ts'

/** ffmpeg holds all frames that it turns around: so many bytes of them at once. */
const PIECE_BYTES = 250_000_000
/** Seconds. */
const SHORTEST_PIECE = 0.5
const LONGEST_PIECE = 3

/** Hardly a loss, and fast: it is encoded once more. */
const DRAFT = { processor: ['-c:v', 'libx264', '-preset', 'ultrafast', '-crf', '12'] }

/**
 * Writes a video backward into an empty folder, piece by piece. Answers them as ffmpeg’s one input: a
 * long film has more pieces than a program may have files open.
 */
export async function writeBackward(
  item: LibraryItem,
  { file, seconds, fps, sound }: VideoSource,
  folder: string,
  work: MediaWork,
): Promise<string[]> {
  const { width, height } = sizeOf(item)
  const most = PIECE_BYTES / (width * height * 1.5 * fps)
  const length = Math.min(LONGEST_PIECE, Math.max(SHORTEST_PIECE, most))
  const count = Math.ceil(seconds / length - 0.000_001)

  const names: string[] = []
  for (let index = 0; index < count; index++) {
    const [from, to] = [index * length, Math.min(seconds, (index + 1) * length)]
    const part = ['-ss', fixed(from, 3), '-to', fixed(to, 3), ...input(file)]
    const picture = ['-map', '0:v:0', '-vf', `${EVEN_SIDES},format=yuv420p,reverse`]
    const audio = ['-map', '0:a:0', '-af', `${asLongAs(to - from)},areverse`, '-c:a', 'alac']
    const piece = {
      source: [...part, ...picture, ...(sound ? audio : [])],
      seconds: to - from,
      encoder: DRAFT,
    }
    const name = `${index}.mp4`
    try {
      await encodeVideo(join(folder, name), piece, partOf(work, index / count, (index + 1) / count))
      names.unshift(name)
    } catch (error) {
      // The last piece may be shorter than a frame.
      if (!(error instanceof NoFrame)) throw error
    }
  }
  const list = join(folder, 'backward.txt')
  await writeFile(list, names.map((name) => `file ${name}\n`).join(''))
  return ['-f', 'concat', '-i', list]
}
