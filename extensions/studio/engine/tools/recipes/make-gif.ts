import { stat } from 'node:fs/promises'
import { ffmpeg, fixed, input, run } from '#packages/media'
import { fileOf } from '../../library/file-of.ts'
import { NoFrame } from '../../reading/write-frame.ts'
import type { LibraryItem } from '../../types/item.ts'
import type { MediaWork } from '../../types/job.ts'
import type { ToolRequest } from '../../types/tool.ts'
import { SQUARE } from './change-video.ts'

/** Writes a part of a video as a GIF that goes on forever, with colours of its own. */
export async function makeGif(
  item: LibraryItem,
  { gif }: Extract<ToolRequest, { tool: 'gif' }>,
  out: string,
  { signal }: MediaWork,
): Promise<void> {
  const { start, length, width, fps } = gif
  const part = ['-ss', fixed(start, 3), '-t', fixed(length, 3), ...input(fileOf(item))]
  const graph = [
    `fps=${fps},${SQUARE},scale=${width}:-2:flags=lanczos,split[a][b]`,
    '[a]palettegen=max_colors=192:stats_mode=diff[p]',
    '[b][p]paletteuse=dither=bayer:bayer_scale=4:diff_mode=rectangle',
  ].join(';')
  const picture = ['-an', '-filter_complex', graph, '-loop', '0', '-f', 'gif']
  await run(ffmpeg('-y', ...part, ...picture, out), { signal })
  // Where there is no frame, ffmpeg ends well and leaves an empty file.
  if ((await stat(out)).size === 0) throw new NoFrame('there is no frame in it')
}
