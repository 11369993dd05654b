import { SNAPSHOT } from '#packages/models'
import type { VideoListing } from '../listing-problem.ts'

/** OpenRouter’s video models as far as the shipped list tells. What it doesn’t tell is allowed. */
export function shippedVideos(): { models: VideoListing[] } {
  const models = SNAPSHOT.models.flatMap(({ id, video }) => {
    if (!video) return []
    return {
      id,
      supported_durations: video.durations ?? null,
      supported_resolutions: video.resolutions ?? null,
      supported_aspect_ratios: null,
      supported_frame_images: video.frames ?? null,
      generate_audio: true,
      upscale_factor: null,
      allowed_passthrough_parameters: null,
    }
  })
  return { models }
}
