import type { ModelEntry } from '../../types/model.ts'
import { clips, FIRST, photos, REFERENCE, sounds, words } from './accepts.ts'
import { listedVideo } from './listed.ts'
import { runwarePrices, runwareSpec } from './on-runware.ts'
import { FRAME_PHOTOS } from './prep.ts'
import { pixels } from './shapes.ts'
import { FIRST_FRAME, sized, WORDS_ONLY } from './video-modes.ts'

const ID = 'heygen/heygen-video-1'
const ASPECTS = ['16:9', '9:16', '1:1']
const LENGTHS = { minSeconds: 2, maxSeconds: 15, totalSeconds: 15 }
const { durations, resolutions, prices } = listedVideo(ID)

export const HEYGEN: readonly ModelEntry[] = [
  {
    id: ID,
    name: 'HeyGen Video 1',
    provider: 'HeyGen',
    route: 'video',
    makes: 'video',
    tasks: [
      { task: 'ref', role: 'People who speak, from photos, clips and sounds' },
      { task: 'anim', role: 'People who speak' },
    ],
    accepts: [
      words(0),
      photos([...FIRST, ...REFERENCE], 4),
      clips(REFERENCE, 1, { ...LENGTHS, maxMB: 50 }),
      sounds(REFERENCE, 1, { ...LENGTHS, maxMB: 15 }),
    ],
    warnings: [],
    video: {
      modes: [
        WORDS_ONLY,
        FIRST_FRAME,
        {
          id: 'refs',
          label: '1–4 reference photos (+ a clip and a sound)',
          inputs: { refImages: [1, 4], refClips: [0, 1], sounds: [0, 1] },
          prompt: 'required',
        },
      ],
      durations,
      resolutions,
      aspects: ASPECTS,
      defaultSeconds: 5,
      defaultResolution: '768p',
      defaultAspect: '16:9',
      sound: 'always',
    },
    prep: { image: FRAME_PHOTOS, video: { maxHeight: 768, audio: 'keep' } },
    ...prices,
    endpointTag: 'heygen',
    // References cost something else there.
    runwareRoute: {
      runware: runwareSpec(ID, { dims: pixels(['768p'], ASPECTS) }),
      modes: sized([WORDS_ONLY, FIRST_FRAME]),
      ...runwarePrices(ID, { video: false }),
    },
  },
]
