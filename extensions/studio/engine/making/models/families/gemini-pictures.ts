import type { ModelEntry } from '../../types/model.ts'
import { photos, REFERENCE, words } from './accepts.ts'
import { pinned } from './pinned.ts'
import { EDITED_PHOTOS } from './prep.ts'

export const GEMINI_PICTURES: readonly ModelEntry[] = [
  {
    id: 'google/gemini-nano-banana-2.1',
    name: 'Nano Banana 2.1',
    provider: 'Google',
    route: 'image',
    makes: 'image',
    tasks: [
      { task: 'create', role: 'Up to 4K, and good with text' },
      { task: 'vary', role: 'Keeps people alike' },
      { task: 'style', role: 'Mixes several photos' },
      { task: 'words', role: 'Keeps people alike' },
      { task: 'upscale', role: 'Up to 4K' },
      { task: 'expand', role: 'Very wide frames too' },
    ],
    accepts: [words(0), photos(REFERENCE, 14)],
    warnings: [],
    image: {
      aspects: [
        ...['1:1', '1:4', '1:8', '2:3', '3:2', '3:4', '4:1'],
        ...['4:3', '4:5', '5:4', '8:1', '9:16', '16:9', '21:9'],
      ],
      maxN: 1,
      resolutions: ['1K', '2K', '4K'],
      defaultResolution: '1K',
    },
    prep: { image: EDITED_PHOTOS },
    pricing: { rule: 'image-tier-tokens', tokens: { '1K': 1120, '2K': 1680, '4K': 2520 } },
    researched: { 'img.output_image.token': 0.00003 },
    ...pinned('google-ai-studio'),
  },
]
