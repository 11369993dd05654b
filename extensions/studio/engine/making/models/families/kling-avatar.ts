import type { ModelEntry } from '../../types/model.ts'
import { photos, REFERENCE, sounds, words } from './accepts.ts'
import { onlyOnRunware, runwarePrices, runwareSpec } from './on-runware.ts'
import { FRAME_PHOTOS } from './prep.ts'

function avatar(id: string, resolution: string, role: string): ModelEntry {
  return {
    ...onlyOnRunware(id),
    provider: 'Kling',
    tasks: [{ task: 'ref', role }],
    accepts: [
      words(0),
      photos(REFERENCE, 1),
      sounds(REFERENCE, 1, { maxMB: 15, minSeconds: 2, maxSeconds: 300 }),
    ],
    video: {
      modes: [
        {
          id: 'talk',
          label: 'a photo and a sound',
          inputs: { refImages: [1, 1], sounds: [1, 1] },
          aspects: 'input',
          seconds: 'audio',
          size: 'none',
        },
      ],
      durations: [],
      resolutions: [resolution],
      aspects: ['16:9', '9:16', '1:1'],
      defaultSeconds: 5,
      defaultResolution: resolution,
      defaultAspect: '16:9',
      sound: 'always',
    },
    prep: { image: FRAME_PHOTOS },
    runware: runwareSpec(id, { refs: 'image' }),
    ...runwarePrices(id),
  }
}

/** A photo that speaks or sings. */
export const KLING_AVATARS: readonly ModelEntry[] = [
  avatar('kwaivgi/kling-avatar-2.0', '720p', 'Lip-syncs a photo to your voice or song'),
  avatar('kwaivgi/kling-avatar-2.0-pro', '1080p', 'The same, in higher quality'),
]
