import { frameSlots, limitsOf, promptOptional, videoModeOf } from '../models/entry-facts.ts'
import { modeSettings, withMode } from '../rules/modes.ts'
import type { RunShape } from '../types/ask.ts'
import type { TaskId, VideoMode } from '../types/grid.ts'
import type { ModelEntry, VideoSpec } from '../types/model.ts'
import type { RunParams } from '../types/prices.ts'

/** Why a video model can’t make this. The prompt is trimmed. */
export function videoProblem(
  entry: ModelEntry,
  video: VideoSpec,
  task: TaskId,
  params: RunParams,
  shape: RunShape,
): string | undefined {
  const { name } = entry
  const { prompt, clips, items } = shape
  if (['extend', 'vedit', 'vup'].includes(task) && clips.length === 0) return 'Attach a video first'
  const isOnSource = task === 'extend' || task === 'vedit'
  if (isOnSource && items && !items.some(({ role }) => role === 'source')) {
    return 'Make one of the clips the source (the one to extend or edit)'
  }
  if (task === 'vedit' && !prompt) return 'Say how to change the video'

  const mode = items && videoModeOf(entry, task, items)
  if (items && !mode) return `${name} can't take these together`
  if (mode?.prompt === 'required' && !prompt) {
    return `Write a prompt first: ${name} needs one${withMode(mode)}`
  }
  return video.tool
    ? toolProblem(entry, video, params, shape)
    : (inputProblem(entry, shape) ?? settingProblem(name, video, mode, params))
}

function inputProblem(
  entry: ModelEntry,
  { prompt, photos, clips, items }: RunShape,
): string | undefined {
  const isSound = items?.some(({ kind }) => kind === 'audio')
  if (photos === 0 && clips.length === 0 && !isSound && !prompt) {
    return 'Write a prompt or attach a photo'
  }
  if (items) return undefined
  if (!promptOptional(entry) && !prompt) return 'Write a prompt first'
  const frames = frameSlots(entry).length
  if (photos <= frames) return undefined
  return frames === 1
    ? `${entry.name} takes one photo (the first frame)`
    : `${entry.name} takes two photos (first and last frame)`
}

/** What the mode leaves to pick must hold what was picked. */
function settingProblem(
  name: string,
  video: VideoSpec,
  mode: VideoMode | undefined,
  { resolution = '', seconds = Number.NaN, aspect }: RunParams,
): string | undefined {
  const free = { ...video, sound: video.sound === 'choice' }
  const choices = modeSettings(free, mode, resolution)
  if (!choices.resolutions.includes(resolution)) {
    const isNarrowed = choices.resolutions.length < video.resolutions.length
    return `${name} makes ${choices.resolutions.join(' or ')}${isNarrowed ? withMode(mode) : ''}`
  }
  const at = ` at ${resolution}`
  if (typeof choices.seconds !== 'string' && !choices.seconds.includes(seconds)) {
    const isNarrowed = choices.seconds.length < video.durations.length
    const why = mode?.secondsByRes?.[resolution] ? at : isNarrowed ? withMode(mode) : ''
    return `${name} makes clips of ${lengthsText(choices.seconds)} s${why}`
  }
  if (choices.aspects === 'input' || !aspect) return undefined
  if (aspect === 'auto' ? video.auto : choices.aspects.includes(aspect)) return undefined
  return `${name} doesn't make ${aspect}${mode?.aspectsByRes?.[resolution] ? at : ''}`
}

function lengthsText(lengths: number[]): string {
  return lengths.length > 2 ? `${lengths[0]}–${lengths.at(-1)}` : lengths.join(' or ')
}

function toolProblem(
  entry: ModelEntry,
  { continuation, upscale, durations, resolutions }: VideoSpec,
  { seconds = Number.NaN, resolution = '', scale = Number.NaN }: RunParams,
  { clips: [length], items }: RunShape,
): string | undefined {
  const { name } = entry
  if (length === undefined) return 'Attach a video first'
  const { minSeconds = 0, maxSeconds = Infinity, trimTo } = limitsOf(entry, 'video')
  if (!items && length < minSeconds) return `${name} needs a clip of at least ${minSeconds} s`
  if (!items && length > maxSeconds && trimTo === undefined) {
    const own = Math.round(length)
    return `${name} takes clips up to ${maxSeconds} s; this one is ${own} s. Trim it first.`
  }
  if (continuation) {
    if (!durations.includes(seconds)) return `${name} adds ${durations[0]}–${durations.at(-1)} s`
    if (!resolutions.includes(resolution)) return `${name} makes ${resolutions.join(' or ')}`
  }
  if (upscale && !(scale >= upscale.min && scale <= upscale.max)) {
    return `${name} upscales ${upscale.min}× to ${upscale.max}×`
  }
  return undefined
}
