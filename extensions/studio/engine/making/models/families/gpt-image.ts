import type { ModelEntry } from '../../types/model.ts'
import { photos, REFERENCE, words } from './accepts.ts'
import { picturePrices } from './listed.ts'
import { pinned } from './pinned.ts'
import { EDITED_PHOTOS } from './prep.ts'

/** The tokens of a square picture. */
const TOKENS = { low: 196, medium: 439, high: 1756, xhigh: 3122, max: 7024 }

export const GPT_IMAGE: readonly ModelEntry[] = [
  {
    id: 'openai/gpt-image-2.5-sunburst',
    name: 'GPT Image 2.5 Sunburst',
    provider: 'OpenAI',
    route: 'image',
    makes: 'image',
    tasks: [
      { task: 'create', role: 'Follows long requests' },
      { task: 'vary', role: 'Careful new takes' },
      { task: 'style', role: 'Careful with details' },
      { task: 'words', role: 'Changes only what you say', default: true },
      { task: 'upscale', role: 'Draws finer detail', default: true },
      { task: 'cutout', role: 'Clean edges on transparent', default: true },
      { task: 'expand', role: 'Careful with details' },
    ],
    accepts: [words(0), photos(REFERENCE, 10)],
    warnings: [],
    image: {
      aspects: ['1:1', '3:2', '2:3', '4:3', '3:4', '16:9', '9:16', '21:9'],
      maxN: 1,
      qualities: Object.keys(TOKENS),
      defaultQuality: 'high',
      transparent: true,
    },
    prep: { image: EDITED_PHOTOS },
    // What a photo going in counts isn’t documented: the most that a large one could.
    pricing: { rule: 'image-quality-tokens', tokens: TOKENS, inputImageTokens: 6240 },
    researched: {
      ...picturePrices('openai/gpt-image-2.5-sunburst'),
      'img.input_text.token': 0.000005,
      'img.input_image.token': 0.000008,
    },
    ...pinned('openai'),
  },
]
