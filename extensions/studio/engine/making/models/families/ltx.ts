import type { VideoMode } from '../../types/grid.ts'
import type { ModelEntry, TaskUse } from '../../types/model.ts'
import { FRAMES, photos, REFERENCE, sounds, words } from './accepts.ts'
import { onlyOnRunware, runwarePrices, runwareSpec } from './on-runware.ts'
import { FRAME_PHOTOS } from './prep.ts'
import { pixels, range } from './shapes.ts'
import { FIRST_AND_LAST, FIRST_FRAME, sized, WORDS_ONLY } from './video-modes.ts'

const RESOLUTIONS = ['720p', '1080p', '4K']
const ASPECTS = ['16:9', '9:16']

const MODES: VideoMode[] = [
  WORDS_ONLY,
  FIRST_FRAME,
  FIRST_AND_LAST,
  {
    id: 'keyframes',
    label: '1–5 photos along the clip',
    inputs: { refImages: [1, 5] },
    photos: 'keyframes',
    prompt: 'required',
  },
  {
    id: 'sound',
    label: 'a sound to follow (+ a first frame)',
    inputs: { first: [0, 1], sounds: [1, 1] },
    seconds: 'audio',
    prompt: 'required',
  },
]

function ltx(id: string, tasks: TaskUse[], hd: number, uhd: number): ModelEntry {
  return {
    ...onlyOnRunware(id),
    provider: 'Lightricks',
    tasks,
    accepts: [
      words(0),
      photos([...FRAMES, ...REFERENCE], 5),
      sounds(REFERENCE, 1, { maxMB: 15, minSeconds: 2, maxSeconds: 20 }),
    ],
    video: {
      modes: sized(MODES),
      durations: range(3, 10).map((half) => 2 * half),
      resolutions: RESOLUTIONS,
      aspects: ASPECTS,
      defaultSeconds: 6,
      defaultResolution: '720p',
      defaultAspect: '16:9',
      sound: 'choice',
      soundDefault: true,
    },
    prep: { image: FRAME_PHOTOS },
    runware: runwareSpec(id, {
      dims: pixels(RESOLUTIONS, ASPECTS),
      refs: 'keyframes',
      frameStep: 8,
      audio: 'settings.audio',
    }),
    ...runwarePrices(id, { res: ['720p'] }, [
      { label: '1080p', res: ['1080p'], usd: hd },
      { label: '4K', res: ['4K'], usd: uhd },
    ]),
  }
}

export const LTX: readonly ModelEntry[] = [
  ltx(
    'lightricks/ltx-2.3-fast',
    [
      { task: 'anim', role: 'The cheapest drafts with sound' },
      { task: 'ref', role: 'Cheap drafts through several photos' },
    ],
    0.06,
    0.24,
  ),
  ltx(
    'lightricks/ltx-2.5-fast',
    [
      { task: 'anim', role: 'Cheap 4K, with sound' },
      { task: 'ref', role: 'Follows a song or a voice' },
    ],
    0.13,
    0.3,
  ),
]
