import { present } from '#packages/contracts'
import { withMode } from '../../rules/modes.ts'
import type { FollowedInput, TaskId, VideoMode } from '../../types/grid.ts'
import type { ModelEntry, VideoSpec } from '../../types/model.ts'
import type { RunParams } from '../../types/prices.ts'
import { fitVideo, nearestAspect } from '../shapes.ts'
import { clamp, nearest, spanText } from './numbers.ts'
import { settingsIn } from './settings-in.ts'

/** What a run’s inputs say about its settings. */
export interface SettledBy {
  /** The input that shapes the run. */
  source?: { kind: 'image' | 'video'; width: number; height: number; duration: number }
  mode?: VideoMode
  /** Seconds of the input whose length the mode follows. */
  follows?: number
  /** The first photo or clip with a known size. */
  look?: { width: number; height: number }
}

export interface Settled {
  params: RunParams
  /** A sentence for each wish that the model can’t make. */
  changed: string[]
}

interface VideoWish extends SettledBy {
  task: TaskId
  entry: ModelEntry
  video: VideoSpec
  wish: RunParams
}

const FOLLOWED: Record<FollowedInput, string> = {
  source: 'your clip',
  refClips: 'your reference clip',
  audio: 'your sound',
}

/** The most pixels of a frame that video upscalers make. */
const UPSCALE_MAX_PIXELS = 13_750_000

/** The settings of a video run, as near to the wish as the model comes. */
export function videoParams(run: VideoWish): Settled {
  const { entry, video, wish, mode } = run
  const tool = video.tool ? toolParams(run) : undefined
  if (tool && !video.continuation) return tool

  const { resolutions } = settingsIn(entry, mode)
  const resolution = [wish.resolution, video.defaultResolution, ...resolutions].find(
    (each) => each !== undefined && resolutions.includes(each),
  )
  const changed = tool?.changed ?? []
  if (wish.resolution !== undefined && resolution !== wish.resolution) {
    changed.push(`${entry.name} makes ${resolution}${withMode(mode)}`)
  }
  const length = settledSeconds(run, resolution)
  const shape = settledAspect(run, resolution)
  return {
    params: present({
      ...tool?.params,
      resolution,
      seconds: length.seconds,
      aspect: shape.aspect,
      audio: settledSound(run, resolution),
    }),
    changed: [...changed, ...length.changed, ...shape.changed],
  }
}

/** A tool takes the length of its clip; 5 seconds while nobody knows it, or it would seem free. */
function toolParams({ entry, video, wish, source }: VideoWish): Settled {
  const seconds = Math.round(10 * (source?.duration || 5)) / 10
  if (!video.upscale) return { params: { seconds }, changed: [] }

  const { min, max } = video.upscale
  const { scale: factor = 2 } = wish
  const scale = clamp(factor, min, max)
  if (source?.kind !== 'video') return { params: { seconds, scale }, changed: [] }
  const [width, height] = fitVideo(
    source.width || 1280,
    source.height || 720,
    entry.prep.video?.maxHeight ?? 1440,
  )
  const largest = Math.sqrt(UPSCALE_MAX_PIXELS / (width * height))
  const most = Math.max(min, Math.floor(100 * largest) / 100)
  if (scale <= most) return { params: { seconds, scale }, changed: [] }
  return {
    params: { seconds, scale: most },
    changed: [
      `${entry.name} makes frames up to 13.75 MP: ${most}× instead of ${factor}× for a ${width}×${height} clip`,
    ],
  }
}

function settledSeconds(
  { task, entry, video, wish, source, mode, follows = 0 }: VideoWish,
  resolution: string | undefined,
): { seconds: number; changed: string[] } {
  const { name } = entry
  const length = wish.seconds
  const choices = settingsIn(entry, mode, resolution).seconds
  if (typeof choices === 'string') {
    const seconds = Math.ceil(follows) || video.defaultSeconds
    const line = `${name} makes it as long as ${FOLLOWED[choices]} (${seconds} s), not ${length} s`
    return { seconds, changed: length === undefined || length === seconds ? [] : [line] }
  }

  const clipSeconds = task === 'vedit' && source?.kind === 'video' ? source.duration : 0
  const lengths = choices.length > 0 ? choices : video.durations
  const seconds = nearest(lengths, length ?? (clipSeconds || video.defaultSeconds))
  if (length === undefined || length === seconds) return { seconds, changed: [] }
  const where = atResolution(mode?.secondsByRes, resolution) ?? withMode(mode)
  const line =
    lengths.length < video.durations.length
      ? `${name} makes ${spanText(lengths)} s${where}: ${seconds} s`
      : `${name} makes ${seconds} s here, not ${length} s`
  return { seconds, changed: [line] }
}

function settledAspect(
  { task, entry, video, wish, source, mode, look }: VideoWish,
  resolution: string | undefined,
): { aspect?: string; changed: string[] } {
  const shape = wish.aspect
  const { aspects } = settingsIn(entry, mode, resolution)
  const only = (aspect: string | undefined) => ({ aspect, changed: [] })
  if (aspects === 'input') return only(video.auto ? 'auto' : undefined)

  const isPicked = shape !== undefined && shape !== 'auto' && aspects.includes(shape)
  if (isPicked) return only(shape)
  if (source?.kind === 'image') return only(nearestAspect(source.width, source.height, aspects))
  const isAuto = shape === 'auto'
  if (video.auto && (isAuto || (!shape && task === 'ref'))) return only('auto')
  if (isAuto && look?.width && look.height && aspects.length > 0) {
    return only(nearestAspect(look.width, look.height, aspects))
  }

  const aspect = aspects.includes(video.defaultAspect) ? video.defaultAspect : aspects[0]
  if (!shape || isAuto || aspect === undefined) return only(aspect)
  const where = atResolution(mode?.aspectsByRes, resolution) ?? withMode(mode)
  return { aspect, changed: [`${entry.name} makes ${aspects.join(' or ')}${where}: ${aspect}`] }
}

function settledSound(
  { entry, video, wish, mode }: VideoWish,
  resolution: string | undefined,
): boolean | undefined {
  if (video.sound === 'never') return undefined
  if (video.sound === 'always') return true
  return settingsIn(entry, mode, resolution).sound && (wish.audio ?? video.soundDefault ?? false)
}

/** Words for a limit that one resolution has; undefined where it has none. */
function atResolution(
  limits: Record<string, unknown> | undefined,
  resolution: string | undefined,
): string | undefined {
  return resolution !== undefined && limits?.[resolution] ? ` at ${resolution}` : undefined
}
