import { isRecord } from '#packages/contracts'

/** What OpenRouter’s list tells of a video model; null where it doesn’t. */
export interface VideoListing {
  id: string
  /** Seconds. */
  supported_durations: number[] | null
  supported_resolutions: string[] | null
  supported_aspect_ratios: string[] | null
  supported_frame_images: string[] | null
  /** Sound can be asked for. */
  generate_audio: boolean | null
  upscale_factor: { min: number; max: number } | null
  /** Names of the options that it hands on to the model’s own service. */
  allowed_passthrough_parameters: string[] | null
}

/** A model of the list as it came. */
export function videoListing(model: unknown): VideoListing | undefined {
  if (!isRecord(model) || typeof model.id !== 'string') return undefined
  const list = <Value>(value: unknown) => (Array.isArray(value) ? (value as Value[]) : null)
  const { generate_audio } = model
  const { min, max } = isRecord(model.upscale_factor) ? model.upscale_factor : {}
  return {
    id: model.id,
    supported_durations: list(model.supported_durations),
    supported_resolutions: list(model.supported_resolutions),
    supported_aspect_ratios: list(model.supported_aspect_ratios),
    supported_frame_images: list(model.supported_frame_images),
    generate_audio: typeof generate_audio === 'boolean' ? generate_audio : null,
    upscale_factor: typeof min === 'number' && typeof max === 'number' ? { min, max } : null,
    allowed_passthrough_parameters: list(model.allowed_passthrough_parameters),
  }
}

/** The first thing in a video request that the list doesn’t allow. */
export function listingProblem(
  listing: VideoListing,
  body: Record<string, unknown>,
): string | undefined {
  const frames = Array.isArray(body.frame_images) ? body.frame_images.filter(isRecord) : []
  if (!String(body.prompt ?? '').trim() && frames.length === 0) {
    return 'a prompt is needed unless a photo is the first frame'
  }
  const unlisted =
    unlistedValue('duration', body.duration, listing.supported_durations) ??
    unlistedValue('resolution', body.resolution, listing.supported_resolutions) ??
    unlistedValue('aspect_ratio', body.aspect_ratio, listing.supported_aspect_ratios) ??
    frames
      .map(({ frame_type }) =>
        unlistedValue('frame_type', frame_type, listing.supported_frame_images),
      )
      .find(Boolean)
  if (unlisted) return unlisted

  if ('generate_audio' in body && !listing.generate_audio) {
    return "generate_audio isn't a setting it lists"
  }
  const { upscale_factor: factor } = body
  const { min, max } = listing.upscale_factor ?? { min: 0, max: Infinity }
  if (typeof factor === 'number' && (factor < min || factor > max)) {
    return `upscale_factor ${factor} is outside ${min}–${max}`
  }
  const allowed = listing.allowed_passthrough_parameters ?? []
  const option = optionNames(body.provider).find((name) => !allowed.includes(name))
  return option && `the option "${option}" isn't one it passes through`
}

function unlistedValue(name: string, value: unknown, listed: readonly unknown[] | null) {
  if (value === undefined || !listed || listed.includes(value)) return undefined
  const values = listed.map((each) => JSON.stringify(each)).join(', ')
  return `${name} ${JSON.stringify(value)} isn't one of ${values}`
}

/** Of the first service that gets any. */
function optionNames(provider: unknown): string[] {
  const options = isRecord(provider) ? provider.options : undefined
  const [service] = isRecord(options) ? Object.values(options) : []
  const parameters = isRecord(service) ? service.parameters : undefined
  return isRecord(parameters) ? Object.keys(parameters) : []
}
