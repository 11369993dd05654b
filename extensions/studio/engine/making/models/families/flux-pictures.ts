import type { ModelEntry } from '../../types/model.ts'
import { PREP, photos, REFERENCE, words } from './accepts.ts'
import { picturePrices } from './listed.ts'

const FLUX = {
  provider: 'BFL',
  route: 'image',
  makes: 'image',
  accepts: [words(0), photos(REFERENCE, 8)],
  warnings: [],
  prep: { image: PREP.edited },
  pricing: { rule: 'image-flat' },
  endpointTag: 'black-forest-labs',
} as const satisfies Partial<ModelEntry>

const ASPECTS = ['1:1', '16:9', '9:16', '4:3', '3:4', '3:2', '2:3', '4:5', '5:4', '21:9']

export const FLUX_PICTURES: readonly ModelEntry[] = [
  {
    ...FLUX,
    id: 'black-forest-labs/flux.2-pro',
    name: 'FLUX.2 [pro]',
    tasks: [
      { task: 'create', role: 'Clean, true to life', default: true },
      { task: 'vary', role: 'New takes, true to life', default: true },
      { task: 'style', role: 'Keeps colours and light', default: true },
      { task: 'words', role: 'Quick changes' },
      { task: 'expand', role: 'Clean edges', default: true },
    ],
    image: { aspects: ASPECTS, maxN: 1, resolutions: ['1K', '2K'], defaultResolution: '1K' },
    researched: {
      ...picturePrices('black-forest-labs/flux.2-pro'),
      'img.input_image.image': 0.015,
    },
  },
]
