import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { ffmpeg, fixed, input, pictures, run } from '#packages/media'
import { Ids } from '#packages/store'
import { firstWay } from '../reading/first-way.ts'
import { hasAudio } from '../reading/probe.ts'
import { writeFrame } from '../reading/write-frame.ts'
import { studio } from '../state/studio.ts'
import type { MediaWork } from '../types/job.ts'
import type { MontagePart } from '../types/media.ts'
import type { MontageFit } from '../types/montage.ts'
import { encodeVideo, MONTAGE, threadsFor } from './encode-video.ts'
import { rangeCuts } from './range-cuts.ts'

/** Frames a second. */
const RATE = 30

/** Files that are looked at together, before ffmpeg begins. */
const AT_ONCE = 4

/** Letters of a graph that is given as an argument. */
const LONGEST_GRAPH = 16_000

/** Pixels of a photo’s side at most. */
const LARGEST_PHOTO = 4096

interface Size {
  width: number
  height: number
}

/** A part as ffmpeg gets it. */
interface Source {
  input: string[]
  /** What cuts its picture and its sound out. A photo has neither. */
  picture?: string
  sound?: string
  /** As the graph has it. */
  seconds: string
}

/** Writes photos and parts of videos one after the other as an MP4, each fitted to its frame. */
export async function renderMontage(
  parts: MontagePart[],
  size: Size,
  fit: MontageFit,
  out: string,
  work: MediaWork = {},
): Promise<void> {
  const { temp } = studio().e.store
  const name = `montage-${Ids.hex(4)}`
  const folder = temp.of(name)
  const threads = threadsFor(parts.length)
  try {
    const sources: Source[] = []
    while (sources.length < parts.length) {
      const next = parts.slice(sources.length, sources.length + AT_ONCE).map((part, offset) => {
        if (part.kind !== 'image') return sourceOfVideo(part, work)
        const photo = join(folder, `${sources.length + offset}.jpg`)
        return sourceOfPhoto(part, photo, { size, fit }, work)
      })
      sources.push(...(await Promise.all(next)))
    }
    const chains = sources.flatMap((source, index) => [
      pictureChain(index, source, fitted(index, size, fit)),
      soundOf(index, source),
    ])
    const labels = sources.map((_, index) => `[v${index}][a${index}]`).join('')
    const graph = [...chains, `${labels}concat=n=${sources.length}:v=1:a=1[v][a]`].join(';')
    const inputs = sources.flatMap((source) => [...threads, ...source.input])
    const maps = ['-map', '[v]', '-map', '[a]', '-c:a', 'aac', '-b:a', '192k']
    // Else each filter of each clip gets threads of its own: with 220 clips it took 17 times as long.
    const filtering = threads.length > 0 ? ['-filter_complex_threads', '1'] : []
    const source = [...filtering, ...inputs, ...(await graphArgs(graph, folder, work)), ...maps]
    const seconds = parts.reduce((total, { start, end }) => total + end - start, 0)
    await encodeVideo(out, { source, seconds, encoder: MONTAGE }, work)
  } finally {
    temp.drop(name)
  }
}

/**
 * Two hundred clips make one that is longer than an argument may be, so ffmpeg reads it from a file.
 * How it is told to changed with version 7: https://ffmpeg.org/ffmpeg.html#Options
 */
async function graphArgs(graph: string, folder: string, { signal }: MediaWork): Promise<string[]> {
  if (graph.length < LONGEST_GRAPH) return ['-filter_complex', graph]
  const about = await run(ffmpeg('-version'), { collectStdout: true, signal })
  const [, version] = /^ffmpeg version n?(\d+)/.exec(about) ?? []
  const file = join(folder, 'graph.txt')
  await writeFile(file, graph)
  return [Number(version) < 7 ? '-filter_complex_script' : '-/filter_complex', file]
}

interface Frame {
  size: Size
  fit: MontageFit
}

/**
 * One upright frame, which the graph lets stand. ffmpeg knows no HEIC, and never ends for a damaged
 * photo that it repeats.
 */
async function sourceOfPhoto(
  { file, start, end }: MontagePart,
  photo: string,
  frame: Frame,
  { signal }: MediaWork,
): Promise<Source> {
  const write = async () => {
    const fit = await decodedSize(frame, file, signal)
    await pictures().write(file, photo, { fit, format: 'jpeg', quality: 95 }, signal)
  }
  await firstWay<unknown>(signal, [
    write,
    () => writeFrame(file, photo, { at: 0, quality: 2 }, { signal }),
  ])
  const seconds = fixed(end - start, 3)
  return { input: ['-framerate', `${RATE}`, ...input(photo)], seconds }
}

/**
 * No larger than it shows: ffmpeg holds all photos of a montage at once, which at 12 megapixels each
 * takes 30 MB.
 */
async function decodedSize(
  { size, fit }: Frame,
  file: string,
  signal?: AbortSignal,
): Promise<Size> {
  if (fit !== 'fill') return size
  const { width, height } = await pictures().facts(file, signal)
  const scale = Math.max(size.width / width, size.height / height)
  const [wide = 0, high = 0] = [width, height].map((side) =>
    Math.min(LARGEST_PHOTO, Math.ceil(side * scale)),
  )
  return { width: wide, height: high }
}

async function sourceOfVideo(part: MontagePart, { signal }: MediaWork): Promise<Source> {
  const [cut] = await rangeCuts(part.file, [part], { signal })
  const hasSound = await hasAudio(part.file, { signal })
  const { input = [], picture, sound, seconds = 0 } = cut ?? {}
  return { input, picture, sound: hasSound ? sound : undefined, seconds: fixed(seconds, 3) }
}

function pictureChain(
  index: number,
  { picture = 'null', seconds }: Source,
  fitting: string,
): string {
  // After an overlay ffmpeg takes the last frame’s time for the end: a photo would end as it begins.
  const numbered = `tpad=stop_mode=clone:stop_duration=${seconds},setpts=N/${RATE}/TB`
  const even = `setsar=1,format=yuv420p,${numbered},trim=duration=${seconds}`
  // Some cameras write pixels that are wider than high.
  const square = 'scale=iw*sar:ih'
  return `[${index}:v:0]${picture},fps=${RATE},${square},${fitting},${even}[v${index}]`
}

function soundOf(index: number, { sound, seconds }: Source): string {
  const format = 'aformat=sample_fmts=fltp:channel_layouts=stereo'
  const whole = `atrim=duration=${seconds},asetpts=PTS-STARTPTS[a${index}]`
  if (!sound) return `anullsrc=channel_layout=stereo:sample_rate=48000,${format},${whole}`
  return `[${index}:a:0]${sound},aresample=48000,${format},apad,${whole}`
}

/** The filters that bring a picture to the montage’s size. */
function fitted(index: number, { width, height }: Size, fit: MontageFit): string {
  const inside = `scale=${width}:${height}:force_original_aspect_ratio=decrease`
  if (fit === 'fill') return covering(width, height)
  if (fit === 'fit') return `${inside},pad=${width}:${height}:(ow-iw)/2:(oh-ih)/2:color=black`

  // Blurred small, which looks the same and takes a fraction of the time.
  const [small, low] = [width, height].map((side) => Math.max(2, Math.round(side / 16) * 2))
  const blurred = `gblur=sigma=6,scale=${width}:${height},eq=brightness=-0.12`
  return [
    `split=2[bg${index}][fg${index}]`,
    `[bg${index}]${covering(small, low)},${blurred}[bgb${index}]`,
    `[fg${index}]${inside}[fgs${index}]`,
    `[bgb${index}][fgs${index}]overlay=(W-w)/2:(H-h)/2`,
  ].join(';')
}

function covering(width = 0, height = 0): string {
  return `scale=${width}:${height}:force_original_aspect_ratio=increase,crop=${width}:${height}`
}
