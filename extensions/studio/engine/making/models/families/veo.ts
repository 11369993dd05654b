import type { ModelEntry, TaskUse, VideoSpec } from '../../types/model.ts'
import { FRAMES, photos, words } from './accepts.ts'
import { listedVideo } from './listed.ts'
import { onlyOnRunware, runwarePrices, runwareSpec } from './on-runware.ts'
import { FRAME_PHOTOS } from './prep.ts'
import { pixels } from './shapes.ts'
import { FIRST_AND_LAST, FIRST_FRAME, sized, WORDS_ONLY } from './video-modes.ts'

const ASPECTS = ['16:9', '9:16']

/** It makes the shape that is asked for, whatever its photos have. */
const MODES = [
  WORDS_ONLY,
  { ...FIRST_FRAME, aspects: ASPECTS },
  { ...FIRST_AND_LAST, aspects: ASPECTS },
]

const VEO = {
  provider: 'Google',
  route: 'video',
  makes: 'video',
  accepts: [words(0), photos(FRAMES, 2)],
  warnings: [],
  prep: { image: FRAME_PHOTOS },
} satisfies Partial<ModelEntry>

const VIDEO: VideoSpec = {
  modes: MODES,
  durations: [4, 6, 8],
  resolutions: ['720p', '1080p'],
  aspects: ASPECTS,
  defaultSeconds: 8,
  defaultResolution: '720p',
  defaultAspect: '16:9',
  sound: 'choice',
  soundDefault: true,
  shape: 'crop',
}

function veoSpec(id: string) {
  const dims = pixels(['720p', '1080p', '4K'], ASPECTS)
  return runwareSpec(id, { dims, audio: 'google.generateAudio' })
}

/** On both services. `withSound` is Runware’s rate for it, up to 1080p. */
function veo(
  id: string,
  name: string,
  use: TaskUse,
  withSound: { label: string; usd: number },
): ModelEntry {
  const { durations, resolutions, prices } = listedVideo(id)
  const res = ['720p', '1080p']
  return {
    ...VEO,
    id,
    name,
    tasks: [use],
    video: { ...VIDEO, durations, resolutions },
    ...prices,
    endpointTag: 'google-vertex',
    runwareRoute: {
      runware: veoSpec(id),
      modes: sized(MODES),
      ...runwarePrices(id, { res, audio: false }, [{ ...withSound, res, audio: true }]),
    },
  }
}

export const VEO_VIDEOS: readonly ModelEntry[] = [
  veo(
    'google/veo-3.1-fast',
    'Veo 3.1 Fast',
    { task: 'anim', role: 'Most clips, with sound if you want it', default: true },
    { label: '720p / 1080p · with audio', usd: 0.15 },
  ),
  veo(
    'google/veo-3.1',
    'Veo 3.1',
    { task: 'anim', role: 'Google’s best, up to 4K' },
    { label: '720p / 1080p · with audio', usd: 0.4 },
  ),
  {
    ...VEO,
    ...onlyOnRunware('google/veo-3.1-lite'),
    tasks: [{ task: 'anim', role: 'Cheap drafts, with sound if you want it' }],
    video: { ...VIDEO, modes: sized(MODES) },
    runware: veoSpec('google/veo-3.1-lite'),
    ...runwarePrices('google/veo-3.1-lite', { res: ['720p'], audio: false }, [
      { label: '720p · with audio', res: ['720p'], audio: true, usd: 0.05 },
      { label: '1080p · without audio', res: ['1080p'], audio: false, usd: 0.05 },
      { label: '1080p · with audio', res: ['1080p'], audio: true, usd: 0.08 },
    ]),
  },
]
