import type { ModelEntry } from '../../types/model.ts'
import { FRAMES, PREP, photos, words } from './accepts.ts'
import { videoPrices } from './listed.ts'

export const VEO: readonly ModelEntry[] = [
  {
    id: 'google/veo-3.1-fast',
    name: 'Veo 3.1 Fast',
    provider: 'Google',
    route: 'video',
    makes: 'video',
    tasks: [{ task: 'anim', role: 'Most clips, with sound', default: true }],
    accepts: [words(0), photos(FRAMES, 2)],
    warnings: [],
    prep: { image: PREP.frames },
    video: {
      modes: [
        { id: 'text', label: 'words only', inputs: {}, prompt: 'required' },
        { id: 'first', label: 'a first frame', inputs: { first: [1, 1] } },
        {
          id: 'first-last',
          label: 'a first and a last frame',
          inputs: { first: [1, 1], last: [1, 1] },
        },
      ],
      durations: [4, 6, 8],
      resolutions: ['720p', '1080p', '4K'],
      aspects: ['16:9', '9:16'],
      defaultSeconds: 8,
      defaultResolution: '720p',
      defaultAspect: '16:9',
      sound: 'choice',
      soundDefault: true,
    },
    pricing: {
      rule: 'video-seconds',
      skus: [
        { key: 'duration_seconds_with_audio_720p', res: ['720p'], audio: true },
        { key: 'duration_seconds_without_audio_720p', res: ['720p'], audio: false },
        { key: 'duration_seconds_with_audio_1080p', res: ['1080p'], audio: true },
        { key: 'duration_seconds_without_audio_1080p', res: ['1080p'], audio: false },
        { key: 'duration_seconds_with_audio_4k', res: ['4K'], audio: true },
        { key: 'duration_seconds_without_audio_4k', res: ['4K'], audio: false },
      ],
    },
    ...videoPrices('google/veo-3.1-fast'),
    endpointTag: 'google-vertex',
  },
]
