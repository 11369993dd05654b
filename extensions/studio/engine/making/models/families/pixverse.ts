import type { VideoMode } from '../../types/grid.ts'
import type { ModelEntry } from '../../types/model.ts'
import { clips, FRAMES, photos, REFERENCE, SOURCE, words } from './accepts.ts'
import { onlyOnRunware, runwarePrices, runwareSpec } from './on-runware.ts'
import { FRAME_PHOTOS } from './prep.ts'
import { pixels, range } from './shapes.ts'
import {
  EDIT_CLIP,
  FIRST_AND_LAST,
  FIRST_FRAME,
  fromScratch,
  sized,
  WORDS_ONLY,
} from './video-modes.ts'

const ID = 'pixverse/v6'
const RESOLUTIONS = ['540p', '720p', '1080p']
const ASPECTS = ['16:9', '9:16', '1:1', '4:3', '3:4', '3:2', '2:3', '21:9']

const REFERENCES: VideoMode = {
  id: 'refs',
  label: '1–10 reference photos',
  inputs: { refImages: [1, 10] },
  prompt: 'required',
}

export const PIXVERSE: readonly ModelEntry[] = [
  {
    ...onlyOnRunware(ID),
    provider: 'PixVerse',
    tasks: [
      { task: 'anim', role: 'Clips for social media' },
      { task: 'ref', role: 'Up to 10 photos to follow' },
      { task: 'vedit', role: 'Restyles a clip' },
    ],
    accepts: [
      words(0),
      photos([...FRAMES, ...REFERENCE], 10),
      clips(SOURCE, 1, { maxMB: 50, maxSeconds: 15 }),
    ],
    video: {
      modes: sized([
        ...fromScratch([WORDS_ONLY, FIRST_FRAME, FIRST_AND_LAST, REFERENCES]),
        { ...EDIT_CLIP, noSound: true },
      ]),
      durations: range(1, 15),
      resolutions: RESOLUTIONS,
      aspects: ASPECTS,
      defaultSeconds: 5,
      defaultResolution: '720p',
      defaultAspect: '16:9',
      sound: 'choice',
      soundDefault: true,
    },
    prep: { image: FRAME_PHOTOS, video: { maxHeight: 1080, audio: 'keep' } },
    runware: runwareSpec(ID, { dims: pixels(RESOLUTIONS, ASPECTS), audio: 'settings.audio' }),
    ...runwarePrices(ID, { res: ['720p'], audio: false }, [
      { label: '720p with audio', res: ['720p'], audio: true, usd: 0.06 },
      { label: '540p without audio', res: ['540p'], audio: false, usd: 0.035 },
      { label: '540p with audio', res: ['540p'], audio: true, usd: 0.045 },
      { label: '1080p without audio', res: ['1080p'], audio: false, usd: 0.09 },
      { label: '1080p with audio', res: ['1080p'], audio: true, usd: 0.115 },
    ]),
  },
]
