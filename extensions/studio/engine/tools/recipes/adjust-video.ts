import { input } from '#packages/media'
import { EVEN_SIDES, encodeVideo, SAME_DATE } from '../../encoding/encode-video.ts'
import { frameInfo, hasAudio } from '../../reading/probe.ts'
import type { MediaWork } from '../../types/job.ts'
import type { Adjustments } from '../../types/tool.ts'
import { adjustFilter } from '../adjust.ts'

/** Writes a video anew with other colours and light. Its sound stays as it is. */
export async function adjustVideo(
  file: string,
  out: string,
  adjustments: Adjustments,
  work: MediaWork = {},
): Promise<void> {
  const { signal } = work
  const [sound, { duration }] = await Promise.all([
    hasAudio(file, { signal }),
    frameInfo(file, { signal }),
  ])
  const filter = `${adjustFilter(adjustments)},${EVEN_SIDES},format=yuv420p`
  const picture = ['-map', '0:v:0', '-vf', filter]
  const heard = sound ? ['-map', '0:a:0', '-c:a', 'copy'] : []
  const source = [...input(file), ...picture, ...heard, ...SAME_DATE]
  await encodeVideo(out, { source, seconds: duration }, work)
}
