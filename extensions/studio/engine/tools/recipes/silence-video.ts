import { input } from '#packages/media'
import { encodeRanges } from '../../encoding/encode-ranges.ts'
import { encodeVideo, SAME_DATE } from '../../encoding/encode-video.ts'
import { fileOf } from '../../library/file-of.ts'
import { firstWay } from '../../reading/first-way.ts'
import type { LibraryItem } from '../../types/item.ts'
import type { MediaWork } from '../../types/job.ts'

/** Writes a video without its sound, and its picture as it is where an MP4 can hold it. */
export async function silenceVideo(item: LibraryItem, out: string, work: MediaWork): Promise<void> {
  const { seconds = 0, codec } = item
  const file = fileOf(item)
  const source = [...input(file), '-map', '0:v:0', '-an', ...SAME_DATE]
  // Apple’s players know HEVC by this name alone.
  const processor = ['-c:v', 'copy', ...(codec === 'hevc' ? ['-tag:v', 'hvc1'] : [])]
  await firstWay(work.signal, [
    () => encodeVideo(out, { source, seconds, encoder: { processor } }, work),
    () => encodeRanges(file, out, [{ start: 0, end: seconds }], { mute: true }, work),
  ])
}
