import type { ModelEntry } from '../../types/model.ts'
import { FRAMES, photos, words } from './accepts.ts'
import { onlyOnRunware, runwarePrices, runwareSpec } from './on-runware.ts'
import { FRAME_PHOTOS } from './prep.ts'
import { pixels, range } from './shapes.ts'
import { FIRST_AND_LAST, FIRST_FRAME, sized, WORDS_ONLY } from './video-modes.ts'

const ID = 'vidu/q3-turbo'
const ASPECTS = ['16:9', '9:16', '1:1', '4:3', '3:4']

export const VIDU: readonly ModelEntry[] = [
  {
    ...onlyOnRunware(ID),
    provider: 'Vidu',
    tasks: [{ task: 'anim', role: 'Cheap start-to-end clips, with sound' }],
    accepts: [words(0), photos(FRAMES, 2)],
    video: {
      modes: sized([WORDS_ONLY, FIRST_FRAME, FIRST_AND_LAST]),
      durations: range(1, 16),
      resolutions: ['720p'],
      aspects: ASPECTS,
      defaultSeconds: 5,
      defaultResolution: '720p',
      defaultAspect: '16:9',
      sound: 'choice',
      soundDefault: true,
    },
    prep: { image: FRAME_PHOTOS },
    runware: runwareSpec(ID, { dims: pixels(['720p'], ASPECTS), audio: 'vidu.audio' }),
    ...runwarePrices(ID),
  },
]
