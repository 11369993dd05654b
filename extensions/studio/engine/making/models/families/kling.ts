import type { ModelEntry } from '../../types/model.ts'
import { FRAMES, photos, words } from './accepts.ts'
import { listedVideo } from './listed.ts'
import { runwarePrices, runwareSpec } from './on-runware.ts'
import { FRAME_PHOTOS } from './prep.ts'
import { pixels } from './shapes.ts'
import { FIRST_AND_LAST, FIRST_FRAME, WORDS_ONLY } from './video-modes.ts'

const ID = 'kwaivgi/kling-v3.0-std'
const ASPECTS = ['16:9', '9:16', '1:1']
const { durations, resolutions, prices } = listedVideo(ID)

export const KLING: readonly ModelEntry[] = [
  {
    id: ID,
    name: 'Kling 3.0 Standard',
    provider: 'Kling',
    route: 'video',
    makes: 'video',
    tasks: [{ task: 'anim', role: 'From a start photo to an end photo' }],
    accepts: [words(0), photos(FRAMES, 2)],
    warnings: [],
    video: {
      modes: [WORDS_ONLY, FIRST_FRAME, FIRST_AND_LAST],
      durations,
      resolutions,
      aspects: ASPECTS,
      defaultSeconds: 5,
      defaultResolution: '720p',
      defaultAspect: '16:9',
      sound: 'choice',
      soundDefault: true,
    },
    prep: { image: FRAME_PHOTOS },
    ...prices,
    endpointTag: 'atlas-cloud',
    runwareRoute: {
      runware: runwareSpec(ID, { dims: pixels(['720p'], ASPECTS), audio: 'klingai.sound' }),
      // With a frame it has no size to pick.
      modes: [
        { ...WORDS_ONLY, size: 'dims' },
        { ...FIRST_FRAME, size: 'none' },
        { ...FIRST_AND_LAST, size: 'none' },
      ],
      ...runwarePrices(ID, { audio: false }, [{ label: '720p · audio', audio: true, usd: 0.126 }]),
    },
  },
]
