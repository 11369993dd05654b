import type { ModelEntry } from '../../types/model.ts'
import { FRAMES, photos, words } from './accepts.ts'
import { onlyOnRunware, runwarePrices, runwareSpec } from './on-runware.ts'
import { FRAME_PHOTOS } from './prep.ts'
import { pixels, range } from './shapes.ts'
import { FIRST_AND_LAST, FIRST_FRAME, sized, WORDS_ONLY } from './video-modes.ts'

const ID = 'alibaba/wan-3.0'
const RESOLUTIONS = ['480p', '720p', '1080p']
const ASPECTS = ['16:9', '9:16', '1:1', '4:3', '3:4']

export const WAN: readonly ModelEntry[] = [
  {
    ...onlyOnRunware(ID),
    provider: 'Alibaba',
    tasks: [{ task: 'anim', role: 'Clips up to 30 s, with sound' }],
    accepts: [words(0), photos(FRAMES, 2)],
    video: {
      modes: sized([WORDS_ONLY, FIRST_FRAME, FIRST_AND_LAST]),
      durations: range(2, 30),
      resolutions: RESOLUTIONS,
      aspects: ASPECTS,
      defaultSeconds: 5,
      defaultResolution: '720p',
      defaultAspect: '16:9',
      sound: 'always',
    },
    prep: { image: FRAME_PHOTOS },
    runware: runwareSpec(ID, { dims: pixels(RESOLUTIONS, ASPECTS) }),
    ...runwarePrices(ID, { res: ['720p'] }, [
      { label: '480p', res: ['480p'], usd: 0.05 },
      { label: '1080p', res: ['1080p'], usd: 0.2 },
    ]),
  },
]
