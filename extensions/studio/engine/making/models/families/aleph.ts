import type { ModelEntry } from '../../types/model.ts'
import type { VideoPricing } from '../../types/prices.ts'
import { clips, SOURCE, words } from './accepts.ts'
import { listedVideo } from './listed.ts'
import { runwarePrices, runwareSpec } from './on-runware.ts'
import { EDIT_CLIP } from './video-modes.ts'

const ID = 'runway/aleph-2'
const { resolutions, prices } = listedVideo(ID)
const BY_THE_CLIP: VideoPricing = { ...prices.pricing, seconds: 'source-ceil' }

export const ALEPH: readonly ModelEntry[] = [
  {
    id: ID,
    name: 'Aleph 2',
    provider: 'Runway',
    route: 'video',
    makes: 'video',
    tasks: [{ task: 'vedit', role: 'Changes what you say and keeps the rest', default: true }],
    accepts: [words(1), clips(SOURCE, 1, { maxMB: 200, minSeconds: 2, maxSeconds: 30 })],
    warnings: [],
    video: {
      modes: [EDIT_CLIP],
      durations: [],
      resolutions,
      aspects: [],
      defaultSeconds: 5,
      defaultResolution: '720p',
      defaultAspect: '16:9',
      sound: 'never',
      tool: true,
    },
    prep: { video: { maxHeight: 1080, audio: 'keep' } },
    ...prices,
    pricing: BY_THE_CLIP,
    endpointTag: 'runway',
    runwareRoute: {
      runware: runwareSpec(ID),
      modes: [{ ...EDIT_CLIP, size: 'none' }],
      ...runwarePrices(ID),
    },
  },
]
