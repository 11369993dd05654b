import type { VideoMode } from '../../types/grid.ts'
import type { ModelEntry } from '../../types/model.ts'
import { clips, FRAMES, photos, REFERENCE, SOURCE, words } from './accepts.ts'
import { onlyOnRunware, runwarePrices, runwareSpec } from './on-runware.ts'
import { FRAME_PHOTOS } from './prep.ts'
import { pixels } from './shapes.ts'
import {
  EDIT_CLIP,
  FIRST_AND_LAST,
  FIRST_FRAME,
  fromScratch,
  sized,
  WORDS_ONLY,
} from './video-modes.ts'

const ID = 'luma/ray-3.2'
const ASPECTS = ['16:9', '9:16', '1:1', '4:3', '3:4', '21:9']

const KEYFRAMES: VideoMode = {
  id: 'keyframes',
  label: '1–8 photos along the clip',
  inputs: { refImages: [1, 8] },
  photos: 'keyframes',
  prompt: 'required',
}

export const LUMA: readonly ModelEntry[] = [
  {
    ...onlyOnRunware(ID),
    provider: 'Luma',
    tasks: [
      { task: 'ref', role: 'Photos in order, pinned along the clip' },
      { task: 'anim', role: 'Film-like movement' },
      { task: 'vedit', role: 'Re-makes a clip and keeps its movement' },
    ],
    accepts: [
      words(0),
      photos([...FRAMES, ...REFERENCE], 8),
      clips(SOURCE, 1, { maxMB: 100, maxSeconds: 10 }),
    ],
    video: {
      modes: sized([
        ...fromScratch([WORDS_ONLY, FIRST_FRAME, FIRST_AND_LAST, KEYFRAMES]),
        EDIT_CLIP,
      ]),
      durations: [5, 10],
      resolutions: ['720p'],
      aspects: ASPECTS,
      defaultSeconds: 5,
      defaultResolution: '720p',
      defaultAspect: '16:9',
      sound: 'never',
    },
    prep: { image: FRAME_PHOTOS, video: { maxHeight: 720, audio: 'keep' } },
    runware: runwareSpec(ID, { dims: pixels(['720p'], ASPECTS), refs: 'keyframes' }),
    ...runwarePrices(ID, { video: false }, [
      { label: 'Video to video · 720p', video: true, usd: 0.216 },
    ]),
  },
]
