import { present } from '#packages/contracts'
import { upstreamId } from '../models/registry.ts'
import { FRAME_ROLES } from '../rules/slots.ts'
import type { TaskId, VideoMode } from '../types/grid.ts'
import type { PreparedMedia } from '../types/media.ts'
import type { ModelEntry, VideoSpec } from '../types/model.ts'
import type { RunParams } from '../types/prices.ts'
import type { InputRole } from '../types/records.ts'
import type { ProviderCall } from '../types/run.ts'
import type { RequestParts } from './build-requests.ts'
import { clipPart, picturePart, soundPart } from './media-parts.ts'
import { modeOfMedia } from './mode-of-media.ts'
import { RequestError } from './request-error.ts'
import { sentPrompt } from './sent-prompt.ts'

/** A video of OpenRouter’s. */
export function videoRequest(
  entry: ModelEntry,
  task: TaskId,
  { params, prompt, media }: RequestParts,
): ProviderCall {
  const { video } = entry
  const mode = modeOfMedia(entry, task, media)
  const frames = media.images
    .filter(({ role }) => isFrame(role))
    .map(({ dataUrl, role }) => ({ ...picturePart(dataUrl), frame_type: role }))
  const references = referenceParts(media)

  const body = present({
    model: upstreamId(entry),
    prompt: sentPrompt(entry, task, prompt, media),
    ...(video && settings(video, mode, params)),
    frame_images: frames.length > 0 ? frames : undefined,
    previous_job_id: media.previousJobId,
    input_references: references.length > 0 ? references : undefined,
    ...(video?.upscale && { upscale_factor: params.scale, creativity: 0 }),
    provider: video?.options && {
      options: { [video.options.slug]: { parameters: video.options.parameters } },
    },
  })
  return { method: 'POST', path: '/videos', expect: 'json', body }
}

export function isFrame(role: InputRole | undefined): boolean {
  return role !== undefined && FRAME_ROLES.includes(role)
}

/** An editor’s and an upscaler’s results are like their clip. */
function settings(
  { tool, continuation, sound }: VideoSpec,
  mode: VideoMode,
  { seconds, resolution, aspect, audio = false }: RunParams,
) {
  const isFree = !tool || continuation
  const isShaped = aspect !== 'auto' && mode.aspects !== 'input'
  return {
    duration: isFree && typeof mode.seconds !== 'string' ? seconds : undefined,
    resolution: isFree ? resolution : undefined,
    aspect_ratio: isFree && isShaped ? aspect : undefined,
    generate_audio: sound === 'choice' && !mode.noSound ? audio : undefined,
  }
}

function referenceParts({ images, videos, sounds }: PreparedMedia) {
  return [
    ...images.filter(({ role }) => !isFrame(role)).map(({ dataUrl }) => picturePart(dataUrl)),
    ...videos.map(({ url }) => {
      if (!url) throw new RequestError("The clip hasn't been uploaded")
      return clipPart(url)
    }),
    ...sounds.map(({ url }) => {
      if (!url) throw new RequestError("The sound hasn't been uploaded")
      return soundPart(url)
    }),
  ]
}
