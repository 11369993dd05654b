import type { VideoMode } from '../../types/grid.ts'
import type { ModelEntry } from '../../types/model.ts'
import { clips, FRAMES, photos, REFERENCE, SOURCE, words } from './accepts.ts'
import { onlyOnRunware, runwarePrices, runwareSpec } from './on-runware.ts'
import { FRAME_PHOTOS } from './prep.ts'
import { pixels, range } from './shapes.ts'
import { fromScratch } from './video-modes.ts'

const FROM_INPUT = { size: 'none', aspects: 'input' } as const

const MAKING: VideoMode[] = [
  { id: 'text', label: 'words only', inputs: {}, size: 'dims' },
  {
    id: 'refs',
    label: '1–7 reference photos',
    inputs: { refImages: [1, 7] },
    size: 'dims',
  },
  {
    id: 'first',
    label: 'a first frame (+ up to 6 reference photos)',
    inputs: { first: [1, 1], refImages: [0, 6] },
    ...FROM_INPUT,
  },
  {
    id: 'first-last',
    label: 'a first and a last frame',
    inputs: { first: [1, 1], last: [1, 1] },
    ...FROM_INPUT,
  },
  {
    id: 'motion',
    label: 'a reference clip for the motion (+ up to 4 reference photos)',
    inputs: { refClips: [1, 1], refImages: [0, 4] },
    size: 'dims',
    clips: 'motion',
    noSound: true,
  },
  {
    id: 'first-motion',
    label: 'a first frame and a reference clip (+ up to 3 reference photos)',
    inputs: { first: [1, 1], refClips: [1, 1], refImages: [0, 3] },
    clips: 'motion',
    noSound: true,
    ...FROM_INPUT,
  },
]

const EDIT: VideoMode = {
  id: 'edit',
  label: 'a clip to edit (+ up to 4 reference photos)',
  tasks: ['vedit'],
  inputs: { source: [1, 1], refImages: [0, 4] },
  seconds: 'source',
  noSound: true,
  extra: { providerSettings: { klingai: { keepOriginalSound: true } } },
  ...FROM_INPUT,
}

function omni(
  id: string,
  resolution: string,
  prices: ReturnType<typeof runwarePrices>,
): ModelEntry {
  const aspects = ['16:9', '9:16', '1:1']
  return {
    ...onlyOnRunware(id),
    provider: 'Kling',
    tasks: [
      { task: 'ref', role: 'Up to 7 photos to follow, or a clip’s movement' },
      { task: 'anim', role: 'Frames and photos together' },
      { task: 'vedit', role: 'Changes a clip and keeps its sound' },
    ],
    accepts: [
      words(1),
      photos([...FRAMES, ...REFERENCE], 7),
      clips([...SOURCE, ...REFERENCE], 1, { maxMB: 200, minSeconds: 3, maxSeconds: 10 }),
    ],
    video: {
      modes: [...fromScratch(MAKING), EDIT].map((mode) => ({ ...mode, prompt: 'required' })),
      durations: range(3, 15),
      resolutions: [resolution],
      aspects,
      defaultSeconds: 5,
      defaultResolution: resolution,
      defaultAspect: '16:9',
      sound: 'choice',
      soundDefault: true,
      promptLabels: 'kling',
    },
    prep: { image: FRAME_PHOTOS, video: { maxHeight: 1080, audio: 'keep' } },
    runware: runwareSpec(id, { dims: pixels([resolution], aspects), audio: 'klingai.sound' }),
    ...prices,
  }
}

const STANDARD = 'kwaivgi/kling-v3.0-omni'
const PRO = 'kwaivgi/kling-v3.0-omni-pro'
const SILENT = { audio: false, video: false }

export const KLING_OMNI: readonly ModelEntry[] = [
  omni(
    STANDARD,
    '720p',
    runwarePrices(STANDARD, SILENT, [
      { label: '720p · no input + audio', audio: true, video: false, usd: 0.112 },
      { label: '720p · video input + no audio', video: true, usd: 0.126 },
    ]),
  ),
  omni(
    PRO,
    '1080p',
    runwarePrices(PRO, SILENT, [
      { label: '1080p · no video input + audio', audio: true, video: false, usd: 0.14 },
      { label: '1080p · video input + no audio', video: true, usd: 0.168 },
    ]),
  ),
]
