import type { ModelEntry, VideoSpec } from '../../types/model.ts'
import { FIRST, photos, words } from './accepts.ts'
import { listedVideo } from './listed.ts'
import { onlyOnRunware, runwarePrices, runwareSpec } from './on-runware.ts'
import { FRAME_PHOTOS } from './prep.ts'
import { pixels, range } from './shapes.ts'
import { FIRST_FRAME, sized, WORDS_ONLY } from './video-modes.ts'

const ASPECTS = ['16:9', '9:16', '1:1', '4:3', '3:4', '3:2', '2:3']
const MODES = [WORDS_ONLY, FIRST_FRAME]
const BOTH = 'x-ai/grok-imagine-video-1.5'
const LITE = 'x-ai/grok-imagine-video-1.5-lite'
const { durations, resolutions, prices } = listedVideo(BOTH)

const GROK = {
  provider: 'xAI',
  route: 'video',
  makes: 'video',
  accepts: [words(0), photos(FIRST, 1)],
  warnings: [],
  prep: { image: FRAME_PHOTOS },
} satisfies Partial<ModelEntry>

const VIDEO: VideoSpec = {
  modes: MODES,
  durations,
  resolutions,
  aspects: ASPECTS,
  defaultSeconds: 6,
  defaultResolution: '720p',
  defaultAspect: '16:9',
  sound: 'always',
}

export const GROK_VIDEOS: readonly ModelEntry[] = [
  {
    ...GROK,
    id: BOTH,
    name: 'Grok Imagine Video 1.5',
    tasks: [{ task: 'anim', role: 'Takes photos with people in them' }],
    video: VIDEO,
    ...prices,
    endpointTag: 'xai',
    runwareRoute: {
      runware: runwareSpec(BOTH, { dims: pixels(['480p', '720p'], ASPECTS) }),
      modes: sized(MODES),
      ...runwarePrices(BOTH, { res: ['720p'] }, [{ label: '480p', res: ['480p'], usd: 0.08 }]),
    },
  },
  {
    ...GROK,
    ...onlyOnRunware(LITE),
    tasks: [{ task: 'anim', role: 'Very cheap drafts, always with sound' }],
    video: { ...VIDEO, modes: sized(MODES), durations: range(1, 15), resolutions: ['720p'] },
    runware: runwareSpec(LITE, { dims: pixels(['720p'], ASPECTS) }),
    ...runwarePrices(LITE, { res: ['720p'] }),
  },
]
