import type { VideoMode } from '../../types/grid.ts'
import type { ModelEntry } from '../../types/model.ts'
import { clips, FRAMES, photos, SOURCE, words } from './accepts.ts'
import { onlyOnRunware, runwarePrices, runwareSpec } from './on-runware.ts'
import { FRAME_PHOTOS } from './prep.ts'
import { range } from './shapes.ts'
import { EDIT_CLIP, FIRST_AND_LAST, FIRST_FRAME, sized, WORDS_ONLY } from './video-modes.ts'

const ID = 'black-forest-labs/flux-3-video'
const EDITOR = 'black-forest-labs/flux-video-edit'

const DIMS = {
  '720p': {
    '21:9': [1440, 608],
    '16:9': [1280, 704],
    '4:3': [1088, 800],
    '1:1': [960, 960],
    '3:4': [800, 1088],
    '9:16': [704, 1280],
  },
  '1080p': {
    '21:9': [2176, 928],
    '16:9': [1920, 1088],
    '4:3': [1632, 1216],
    '1:1': [1440, 1440],
    '3:4': [1216, 1632],
    '9:16': [1088, 1920],
  },
} as const

const MODES: VideoMode[] = [
  WORDS_ONLY,
  { ...FIRST_FRAME, prompt: 'required' },
  { ...FIRST_AND_LAST, prompt: 'required' },
]

export const FLUX_VIDEOS: readonly ModelEntry[] = [
  {
    id: ID,
    name: 'FLUX 3 Video',
    provider: 'Black Forest Labs',
    route: 'video',
    makes: 'video',
    tasks: [{ task: 'anim', role: 'Clips up to 20 s, always with sound' }],
    accepts: [words(1), photos(FRAMES, 2)],
    warnings: [],
    video: {
      modes: MODES,
      durations: range(5, 20),
      resolutions: ['720p', '1080p'],
      aspects: Object.keys(DIMS['720p']),
      defaultSeconds: 5,
      defaultResolution: '720p',
      defaultAspect: '16:9',
      sound: 'always',
    },
    prep: { image: FRAME_PHOTOS },
    pricing: {
      rule: 'video-seconds',
      skus: [
        { key: 'cents_per_second_output_720p', res: ['720p'] },
        { key: 'cents_per_second_output_1080p', res: ['1080p'] },
      ],
    },
    researched: {
      'sku.cents_per_second_output_720p': 17,
      'sku.cents_per_second_output_1080p': 29,
    },
    knownSkus: [
      'cents_per_second_output',
      'cents_per_second_output_720p',
      'cents_per_second_output_1080p',
      'cents_per_second_video_continuation_720p',
      'cents_per_second_video_continuation_1080p',
      'cents_per_second_output_2k',
      'cents_per_second_output_4k',
      'cents_per_second_video_continuation_2k',
      'cents_per_second_video_continuation_4k',
    ],
    endpointTag: 'black-forest-labs',
    runwareRoute: {
      runware: runwareSpec(ID, { dims: DIMS }),
      modes: sized(MODES),
      ...runwarePrices(ID, { res: ['720p'] }, [
        { label: 'T2V & I2V · 1080p', res: ['1080p'], usd: 0.29 },
      ]),
      knownSkus: [
        'T2V & I2V. Draft · 720p',
        'V2V · Draft · 720p',
        'T2V & I2V. 720p',
        'T2V & I2V · 1080p',
        'V2V · 720p',
        'V2V · 1080p',
      ],
    },
  },
  {
    ...onlyOnRunware(EDITOR),
    provider: 'Black Forest Labs',
    tasks: [{ task: 'vedit', role: 'Changes a clip cheaply and keeps its sound' }],
    accepts: [words(1), clips(SOURCE, 1, { maxMB: 50, minSeconds: 0.7, maxSeconds: 15 })],
    video: {
      modes: [{ ...EDIT_CLIP, size: 'none' }],
      durations: [],
      resolutions: ['720p'],
      aspects: [],
      defaultSeconds: 5,
      defaultResolution: '720p',
      defaultAspect: '16:9',
      sound: 'never',
      tool: true,
    },
    prep: { video: { maxHeight: 720, audio: 'keep' } },
    runware: runwareSpec(EDITOR),
    ...runwarePrices(EDITOR),
  },
]
