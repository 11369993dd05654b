import { bgArgs, ffmpeg, fixed, hasVideoToolbox, input, run } from '#packages/media'
import type { MediaWork } from '../types/job.ts'
import type { SceneScore } from '../types/media.ts'
import { firstWay } from './first-way.ts'

/** What changes less from one frame to the next is no cut at any setting. */
const SCORE_FLOOR = 0.05

interface Decoding {
  options: string[]
  scale: string
}

const SOFTWARE: Decoding = { options: [], scale: 'scale=320:-2' }

/** A Mac’s video chip, which also scales if it can. */
const CHIP: Decoding[] = [
  {
    options: ['-hwaccel', 'videotoolbox', '-hwaccel_output_format', 'videotoolbox_vld'],
    scale: 'scale_vt=w=320:h=-2,hwdownload,format=nv12',
  },
  { options: ['-hwaccel', 'videotoolbox'], scale: SOFTWARE.scale },
]

/** How much each frame of a video differs from the one before; small changes are left out. */
export async function detectScenes(
  file: string,
  seconds: number,
  work: MediaWork = {},
): Promise<SceneScore[]> {
  const decodings = (await hasVideoToolbox()) ? [...CHIP, SOFTWARE] : [SOFTWARE]
  return firstWay(
    work.signal,
    decodings.map((decoding) => () => readSceneScores(file, seconds, decoding, work)),
  )
}

async function readSceneScores(
  file: string,
  seconds: number,
  { options, scale }: Decoding,
  { background, signal, progress }: MediaWork,
) {
  const threads = bgArgs(background)
  const source = [...threads.global, ...threads.input, ...options, ...input(file)]
  const scored = `${scale},select='gte(scene,0)',metadata=print:file=-`
  const filter = ['-an', '-sn', '-dn', '-vf', scored, ...threads.output, '-f', 'null', '-']
  const scores: SceneScore[] = []
  let time = 0
  await run(ffmpeg(...source, ...filter), {
    background,
    signal,
    /** "frame:12 pts:512 pts_time:0.5", then "lavfi.scene_score=0.014". */
    onStdoutLine(line) {
      const [, frameTime] = /^frame:.*pts_time:(\S+)/.exec(line) ?? []
      const [, text] = /^lavfi\.scene_score=(.+)/.exec(line) ?? []
      if (frameTime) {
        time = Number(frameTime)
        if (seconds > 0) progress?.(Math.min(1, time / seconds))
      }
      const score = Number(text)
      if (score >= SCORE_FLOOR) scores.push([Number(fixed(time, 3)), Number(fixed(score, 3))])
    },
  })
  return scores
}
