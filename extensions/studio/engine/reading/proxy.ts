import { bgArgs, ffmpeg, hasVideoToolbox, hearProgress, input, run } from '#packages/media'
import { writeWhole } from '../state/make-once.ts'
import { proxyPath } from '../state/paths.ts'
import type { MediaWork } from '../types/job.ts'
import { askFfprobe, rotationOf } from './ask-ffprobe.ts'
import { firstWay } from './first-way.ts'

/**
 * Inside 640 × 640, and never larger than it is. Both sides are even, as H.264 asks: the longer one
 * is cut down to that, the other follows it.
 */
const LONG_SIDE = 640
const WIDTH = `'if(gt(iw,ih),${evenOf('iw')},-2)'`
const HEIGHT = `'if(gt(iw,ih),-2,${evenOf('ih')})'`

const BY_CHIP = ['-c:v', 'h264_videotoolbox', '-b:v', '900k', '-allow_sw', '1']
const BY_PROCESSOR = ['-c:v', 'libx264', '-preset', 'veryfast', '-crf', '30']

/** What the chip turns back, by the rotation that the file has. */
const TURNS: Record<number, string> = { 90: 'cclock', 180: 'reversal', 270: 'clock' }

interface Way {
  /** Before the input. */
  decoding?: string[]
  filter: string
  encoding: string[]
}

/** Writes a video’s preview loop. */
export async function makeProxy(
  file: string,
  item: string,
  seconds?: number,
  work: MediaWork = {},
): Promise<void> {
  const filter = `scale=${WIDTH}:${HEIGHT},format=yuv420p`
  const ways: Way[] = [{ filter, encoding: BY_PROCESSOR }]
  if (await hasVideoToolbox()) {
    ways.unshift(await allByChip(file, work), { filter, encoding: BY_CHIP })
  }
  await writeWhole(proxyPath(item), (out) =>
    firstWay(
      work.signal,
      ways.map((way) => () => encode(file, out, way, seconds, work)),
    ),
  )
}

async function encode(
  file: string,
  out: string,
  { decoding = [], filter, encoding }: Way,
  seconds: number | undefined,
  { background, signal, progress }: MediaWork,
) {
  const threads = bgArgs(background)
  const before = ['-y', ...threads.global, ...threads.input, ...decoding, ...input(file)]
  // What is made of a sound’s cover isn’t one: an MP4 refuses a film as such.
  const film = ['-map', '0:v:0', '-an', '-sn', '-dn', '-disposition:v', '0']
  const picture = [...film, '-vf', filter, ...encoding]
  const ending = [...threads.output, '-movflags', '+faststart', '-progress', 'pipe:1', out]
  const onStdoutLine = hearProgress(seconds, progress)
  await run(ffmpeg(...before, ...picture, ...ending), { background, signal, onStdoutLine })
}

/** Decodes, turns, scales and encodes without the frames ever leaving the chip. */
async function allByChip(file: string, work: MediaWork): Promise<Way> {
  const { rotation, isHdr } = await videoGeometry(file, work)
  const turn = TURNS[rotation] ? `transpose_vt=dir=${TURNS[rotation]},` : ''
  const colors = ['matrix', 'primaries', 'transfer'].map((name) => `:color_${name}=bt709`).join('')
  const chip = ['-hwaccel', 'videotoolbox', '-hwaccel_output_format', 'videotoolbox_vld']
  return {
    // The frames are turned here: players must not turn them again.
    decoding: ['-display_rotation', '0', ...chip],
    filter: `${turn}scale_vt=w=${WIDTH}:h=${HEIGHT}${isHdr ? colors : ''}`,
    encoding: BY_CHIP,
  }
}

async function videoGeometry(file: string, work: MediaWork) {
  const about = 'stream=color_transfer:stream_side_data=rotation:stream_tags=rotate'
  const show = ['-select_streams', 'v:0', '-show_entries', about]
  const { streams: [stream = {}] = [] } = await askFfprobe(file, show, work).catch(() => ({
    streams: [],
  }))
  return {
    rotation: (((Math.round(rotationOf(stream) / 90) * 90) % 360) + 360) % 360,
    isHdr: ['smpte2084', 'arib-std-b67'].includes(stream.color_transfer ?? ''),
  }
}

function evenOf(side: string) {
  return `max(2,trunc(min(${LONG_SIDE},${side})/2)*2)`
}
