import type { ModelEntry } from '../../types/model.ts'
import { photos, REFERENCE, words } from './accepts.ts'
import { picturePrices } from './listed.ts'
import { pinned } from './pinned.ts'
import { EDITED_PHOTOS } from './prep.ts'

const PICTURES = {
  route: 'image',
  makes: 'image',
  warnings: [],
  prep: { image: EDITED_PHOTOS },
} satisfies Partial<ModelEntry>

const ASPECTS = ['1:1', '4:5', '3:4', '4:3', '2:3', '3:2', '9:16', '16:9']

/** Makers with one picture model each. */
export const OTHER_PICTURES: readonly ModelEntry[] = [
  {
    ...PICTURES,
    id: 'microsoft/mai-image-2.6-flash',
    name: 'MAI Image 2.6 Flash',
    provider: 'Microsoft',
    tasks: [
      { task: 'create', role: 'Many tries for little money' },
      { task: 'vary', role: 'Many tries for little money' },
      { task: 'words', role: 'Quick changes' },
    ],
    accepts: [words(0), photos(REFERENCE, 1)],
    image: { aspects: ASPECTS, maxN: 1, resolutions: ['1K'], defaultResolution: '1K' },
    pricing: { rule: 'image-tier-tokens', tokens: { '1K': 1024 } },
    researched: picturePrices('microsoft/mai-image-2.6-flash'),
    ...pinned('azure'),
  },
  {
    ...PICTURES,
    id: 'qwen/qwen-image-3',
    name: 'Qwen Image 3',
    provider: 'Qwen',
    tasks: [
      { task: 'create', role: 'Pictures with words in them' },
      { task: 'vary', role: 'Several at once' },
      { task: 'style', role: 'Several at once' },
      { task: 'words', role: 'Changes words in a picture' },
    ],
    accepts: [words(0), photos(REFERENCE, 3)],
    image: { aspects: ASPECTS, maxN: 6, resolutions: ['1K', '2K'], defaultResolution: '1K' },
    pricing: { rule: 'image-flat' },
    researched: picturePrices('qwen/qwen-image-3', 0),
    ...pinned('alibaba'),
  },
  {
    ...PICTURES,
    id: 'recraft/recraft-v4.1-vector',
    name: 'Recraft V4.1 Vector',
    provider: 'Recraft',
    tasks: [
      { task: 'create', role: 'Logos and icons that stay sharp' },
      { task: 'style', role: 'Drawings in a photo’s colours' },
    ],
    accepts: [words(0), photos(REFERENCE, 1)],
    image: { aspects: ASPECTS, maxN: 1 },
    pricing: { rule: 'image-flat' },
    researched: picturePrices('recraft/recraft-v4.1-vector', 0),
    ...pinned('recraft'),
  },
  {
    ...PICTURES,
    id: 'krea/krea-2-medium-turbo',
    name: 'Krea 2 Medium Turbo',
    provider: 'Krea',
    tasks: [
      { task: 'create', role: 'Fast and photo-like' },
      { task: 'style', role: 'Fast and photo-like' },
    ],
    accepts: [words(0), photos(REFERENCE, 1)],
    image: { aspects: ASPECTS, maxN: 1, resolutions: ['1K', '2K'], defaultResolution: '1K' },
    pricing: { rule: 'image-flat' },
    researched: picturePrices('krea/krea-2-medium-turbo', 0),
    ...pinned('krea'),
  },
  {
    ...PICTURES,
    id: 'x-ai/grok-imagine-image-2.0',
    name: 'Grok Imagine Image 2.0',
    provider: 'xAI',
    tasks: [
      { task: 'create', role: 'Bold pictures from short words' },
      { task: 'words', role: 'Bold changes' },
    ],
    accepts: [words(0), photos(REFERENCE, 1)],
    image: { aspects: ASPECTS, maxN: 1, resolutions: ['1K', '2K'], defaultResolution: '1K' },
    pricing: { rule: 'image-flat', byResolution: true },
    researched: picturePrices('x-ai/grok-imagine-image-2.0', 0),
    ...pinned('xai'),
  },
  {
    ...PICTURES,
    id: 'meta/muse-image',
    name: 'Muse Image',
    provider: 'Meta',
    tasks: [
      { task: 'create', role: 'Plans a picture before it draws' },
      { task: 'words', role: 'Plans each change' },
    ],
    accepts: [words(0), photos(REFERENCE, 1)],
    image: { aspects: ASPECTS, maxN: 1, resolutions: ['1K'], defaultResolution: '1K' },
    pricing: { rule: 'image-tier-tokens', tokens: { '1K': 4096 } },
    researched: picturePrices('meta/muse-image'),
    ...pinned('meta'),
  },
]
