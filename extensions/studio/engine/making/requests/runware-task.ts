import { isRecord } from '#packages/contracts'
import { keyframeFrames } from '../rules/keyframes.ts'
import type { TaskId, VideoMode } from '../types/grid.ts'
import type { PreparedImage, PreparedMedia } from '../types/media.ts'
import type { ModelEntry, RunwareSpec } from '../types/model.ts'
import type { RunParams } from '../types/prices.ts'
import type { RequestParts } from './build-requests.ts'
import { modeOfMedia } from './mode-of-media.ts'
import { RequestError } from './request-error.ts'
import { sentPrompt } from './sent-prompt.ts'
import { isFrame } from './video-request.ts'

type Fields = Record<string, unknown>

/** A video as Runware’s task, which gets its id when it is sent. */
export function runwareTask(
  entry: ModelEntry,
  task: TaskId,
  { params, prompt, media }: RequestParts,
): Fields {
  const { name, runware, video } = entry
  if (!runware || !video) throw new RequestError(`${name} doesn't run on Runware`)
  const mode = modeOfMedia(entry, task, media)
  const seconds = params.seconds ?? video.defaultSeconds
  const positivePrompt = sentPrompt(entry, task, prompt, media)
  const inputs = {
    ...photoInputs(runware, media.images, seconds),
    ...linkedInputs(runware, mode, media),
  }

  const body: Fields = {
    taskType: runware.taskType,
    model: runware.air,
    deliveryMethod: 'async',
    includeCost: true,
    outputType: 'URL',
    outputFormat: 'MP4',
    numberResults: 1,
    ...(positivePrompt && { positivePrompt }),
    ...(Object.keys(inputs).length > 0 && { inputs }),
    ...(typeof mode.seconds !== 'string' && { duration: seconds }),
    ...sizeFields(entry, mode, params, media),
    ...(video.sound === 'choice' &&
      !mode.noSound &&
      soundFields(runware.audio, params.audio ?? false)),
  }
  return merged(body, mode.extra ?? {})
}

function photoInputs(runware: RunwareSpec, images: PreparedImage[], seconds: number): Fields {
  const frames = images
    .filter(({ role }) => isFrame(role))
    .map(({ dataUrl, role }) => ({
      image: dataUrl,
      frame: role === 'first_frame' ? 'first' : 'last',
    }))
  const others = images.filter(({ role }) => !isFrame(role)).map(({ dataUrl }) => dataUrl)
  const asFrames = frames.length > 0 ? { frameImages: frames } : {}
  if (others.length === 0) return asFrames
  if (runware.refs === 'image') return { ...asFrames, image: others[0] }
  if (runware.refs !== 'keyframes') return { ...asFrames, referenceImages: others }
  const numbers = keyframeFrames(runware, seconds, others.length)
  return { frameImages: others.map((image, at) => ({ image, frame: numbers[at] })) }
}

/** Clips and sounds, which Runware fetches. */
function linkedInputs(
  { media }: RunwareSpec,
  { sourceAs }: VideoMode,
  { videos, sounds }: PreparedMedia,
): Fields {
  const clips = videos.map(({ url, role }) => ({ url: linkOf('clip', url), role }))
  const links = sounds.map(({ url }) => linkOf('sound', url))
  const source = clips.find(({ role }) => role === 'source')
  const isReference = media === 'references'
  const isApart = source && !(isReference && sourceAs !== 'video')
  const references = clips.filter((clip) => !isApart || clip !== source).map(({ url }) => url)
  return {
    ...(isApart && { video: source.url }),
    ...(references.length > 0 && { referenceVideos: references }),
    ...(links.length > 0 && (isReference ? { referenceAudios: links } : { audio: links[0] })),
  }
}

function linkOf(what: string, url: string | undefined): string {
  if (url) return url
  throw new RequestError(`The ${what} needs a link (upload to your bucket first)`)
}

function sizeFields(
  entry: ModelEntry,
  { size }: VideoMode,
  params: RunParams,
  { images, videos }: PreparedMedia,
): Fields {
  const { auto, defaultResolution } = entry.video ?? {}
  const isLikeInput = params.aspect === 'auto' && auto && images.length + videos.length > 0
  if (size === 'dims' && !isLikeInput) {
    const [width, height] = runwareDims(entry, params)
    return { width, height }
  }
  const isPreset = size === 'dims' || size === 'preset'
  return isPreset ? { resolution: params.resolution ?? defaultResolution } : {}
}

function runwareDims({ name, runware, video }: ModelEntry, params: RunParams) {
  const resolution = params.resolution ?? video?.defaultResolution ?? ''
  const isShaped = params.aspect && params.aspect !== 'auto'
  const aspect = (isShaped ? params.aspect : video?.defaultAspect) ?? ''
  const pair = runware?.dims?.[resolution]?.[aspect]
  if (!pair) throw new RequestError(`${name} doesn't make ${aspect} at ${resolution}`)
  return pair
}

function soundFields(place: RunwareSpec['audio'], audio: boolean): Fields {
  switch (place) {
    case undefined:
      return {}
    case 'klingai.sound':
      return { providerSettings: { klingai: { sound: audio } } }
    case 'vidu.audio':
      return { providerSettings: { vidu: { audio } } }
    case 'google.generateAudio':
      return { providerSettings: { google: { generateAudio: audio } } }
    case 'settings.audio':
      return { settings: { audio } }
  }
}

/** The fields with the further ones put in, record by record. */
function merged(fields: Fields, further: Fields): Fields {
  const all = { ...fields }
  for (const [key, value] of Object.entries(further)) {
    const own = all[key]
    all[key] = isRecord(own) && isRecord(value) ? merged(own, value) : structuredClone(value)
  }
  return all
}
