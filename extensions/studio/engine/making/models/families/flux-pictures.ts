import type { ModelEntry } from '../../types/model.ts'
import { photos, REFERENCE, words } from './accepts.ts'
import { picturePrices } from './listed.ts'
import { pinned } from './pinned.ts'
import { EDITED_PHOTOS } from './prep.ts'

const FLUX = {
  provider: 'Black Forest Labs',
  route: 'image',
  makes: 'image',
  warnings: [],
  prep: { image: EDITED_PHOTOS },
  pricing: { rule: 'image-flat' },
  ...pinned('black-forest-labs'),
} satisfies Partial<ModelEntry>

const ASPECTS = ['1:1', '4:5', '5:4', '3:4', '4:3', '2:3', '3:2', '9:16', '16:9', '21:9']

export const FLUX_PICTURES: readonly ModelEntry[] = [
  {
    ...FLUX,
    id: 'black-forest-labs/flux.2-pro',
    name: 'FLUX.2 [pro]',
    tasks: [
      { task: 'create', role: 'Clean and true to life', default: true },
      { task: 'vary', role: 'New takes that stay true to life', default: true },
      { task: 'style', role: 'Keeps colours and light', default: true },
      { task: 'words', role: 'Quick changes' },
      { task: 'expand', role: 'Continues a scene cleanly', default: true },
    ],
    accepts: [words(0), photos(REFERENCE, 8)],
    image: { aspects: ASPECTS, maxN: 1, resolutions: ['1K', '2K'], defaultResolution: '1K' },
    researched: picturePrices('black-forest-labs/flux.2-pro', 0.015),
  },
  {
    ...FLUX,
    id: 'black-forest-labs/flux.2-klein-4b',
    name: 'FLUX.2 [klein] 4B',
    tasks: [
      { task: 'create', role: 'Very fast drafts' },
      { task: 'vary', role: 'Very fast drafts' },
      { task: 'style', role: 'Fast tries' },
      { task: 'words', role: 'Fast, simple changes' },
    ],
    accepts: [words(0), photos(REFERENCE, 4)],
    image: { aspects: ASPECTS, maxN: 1 },
    researched: picturePrices('black-forest-labs/flux.2-klein-4b', 0.001),
  },
]
