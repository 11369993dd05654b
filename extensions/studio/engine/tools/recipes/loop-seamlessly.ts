import { fixed, input } from '#packages/media'
import { encodeGraph } from '../../encoding/encode-graph.ts'
import type { LibraryItem } from '../../types/item.ts'
import type { MediaWork } from '../../types/job.ts'
import { seamOf } from '../../types/numbers.ts'
import { asLongAs, repeatLoop } from './repeat-loop.ts'
import { videoSource } from './video-source.ts'

/** Fades a video’s end into its start, so that it goes on without a seam. */
export async function loopSeamlessly(
  item: LibraryItem,
  repeat: number,
  out: string,
  work: MediaWork,
): Promise<void> {
  const source = await videoSource(item, work)
  const { file, seconds, fps, sound } = source
  const seam = fixed(seamOf(seconds), 3)
  const offset = fixed(seconds - 2 * seamOf(seconds), 3)
  const chains = [
    `[0:v:0]setpts=PTS-STARTPTS,fps=${fixed(fps, 3)},format=yuv420p,split[m0][h0]`,
    `[m0]trim=start=${seam},setpts=PTS-STARTPTS[m]`,
    `[h0]trim=end=${seam},setpts=PTS-STARTPTS[h]`,
    // It fades in colours that most players can’t show as H.264.
    `[m][h]xfade=transition=fade:duration=${seam}:offset=${offset},format=yuv420p[lv]`,
  ]
  if (sound) {
    chains.push(
      `[0:a:0]asetpts=PTS-STARTPTS,${asLongAs(seconds)},asplit[am0][ah0]`,
      `[am0]atrim=start=${seam},asetpts=PTS-STARTPTS[am]`,
      // ffmpeg leaves the fade out when what it fades into has ended before it begins.
      `[ah0]atrim=end=${seam},asetpts=PTS-STARTPTS,apad[ah]`,
      `[am][ah]acrossfade=d=${seam},atrim=duration=${fixed(seconds - seamOf(seconds), 3)}[la]`,
    )
  }
  const loop = { inputs: input(file), chains, seconds: seconds - seamOf(seconds) }
  await encodeGraph(repeatLoop(loop, repeat, source), out, work)
}
