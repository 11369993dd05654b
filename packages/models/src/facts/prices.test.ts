import assert from 'node:assert/strict'
import { test } from 'node:test'
import { exampleOf, priceOf } from './prices.ts'
import type { Section } from './sections.ts'
import type { ImagePriceLine, ListedModel, Reach, UnitPrice } from './types.ts'

const plain: ListedModel = {
  id: 'acme/m1',
  name: 'Acme: M1',
  description: '',
  created: 0,
  context: 0,
  inputs: ['text'],
  outputs: ['text'],
  pricing: {},
  params: [],
}

function picture(variant: string | undefined, usd: number, unit = 'image'): ImagePriceLine {
  return { billable: 'output_image', unit, usd, ...(variant && { variant }) }
}

const sku = (skus: Record<string, number>) => ({ video: { skus } })
const lines = (...all: ImagePriceLine[]) => ({ image: { lines: all } })
const speech = { outputs: ['speech'] }
const transcription = { outputs: ['transcription'] }
const each = 'duration_seconds'

const prices: [string, Section, Partial<ListedModel>, UnitPrice | undefined][] = [
  [
    'a message of tokens in and out, rounded',
    'text',
    { pricing: { prompt: 0.000003, completion: 0.000015 } },
    { usd: 0.016, per: 'message', about: true },
  ],
  [
    'nothing is a price',
    'text',
    { pricing: { prompt: 0, completion: 0 } },
    { usd: 0, per: 'message', about: true },
  ],
  ['half a price is none', 'text', { pricing: { prompt: 0.000003 } }, undefined],
  ['a price below zero is none', 'text', { pricing: { prompt: -1, completion: -1 } }, undefined],
  [
    'nor is there one for its pictures',
    'image',
    { pricing: { prompt: -1 }, ...lines(picture('1K', 0.04)) },
    undefined,
  ],
  [
    'a question has no answer to pay',
    'decision',
    { pricing: { prompt: 0.0000002, completion: 1 } },
    { usd: 0.0001, per: 'question', about: true },
  ],
  [
    '720p is shown where there are more',
    'video',
    sku({ [`${each}_1080p`]: 0.15, [`${each}_720p`]: 0.1 }),
    { usd: 0.1, per: 'second', from: true },
  ],
  [
    'cents are a hundredth',
    'video',
    sku({ cents_per_second_output: 12 }),
    { usd: 0.12, per: 'second' },
  ],
  [
    'work on a picture or a clip is no tier of its own',
    'video',
    sku({ [`${each}_720p`]: 0.1, [`image_to_video_${each}_720p`]: 0.2, [`${each}_reference`]: 1 }),
    { usd: 0.1, per: 'second' },
  ],
  [
    'by video tokens',
    'video',
    sku({ video_tokens: 0.000007 }),
    { usd: 0.151, per: 'second', about: true },
  ],
  [
    'by megapixels',
    'video',
    sku({ cents_per_megapixel_second_output: 5 }),
    { usd: 0.0989, per: 'second', about: true },
  ],
  [
    'else the cheapest',
    'video',
    sku({ [`${each}_4k`]: 0.4, [`${each}_1080p`]: 0.2 }),
    { usd: 0.2, per: 'second', from: true },
  ],
  ['a video without price keys', 'video', {}, undefined],
  [
    'the 1K picture is shown',
    'image',
    lines(picture('2K', 0.08), picture('1K', 0.04), picture('512', 0.02)),
    { usd: 0.04, per: 'image', from: true },
  ],
  [
    'else the one of no size',
    'image',
    lines(picture('2K', 0.02), picture(undefined, 0.03)),
    { usd: 0.03, per: 'image', from: true },
  ],
  [
    'a picture by its tokens',
    'image',
    lines(picture(undefined, 0.00003, 'token')),
    { usd: 0.03, per: 'image', about: true },
  ],
  [
    'a price said in words stays as written',
    'sound',
    { description: 'Whole songs at $0.0825 per song.', pricing: { completion: 2 } },
    { usd: 0.0825, per: 'song' },
  ],
  [
    'sound by its length',
    'sound',
    { pricing: { prompt: 0, completion: 0.001 } },
    { usd: 0.001, per: 'second' },
  ],
  [
    'a thousand letters read out',
    'sound',
    { ...speech, pricing: { prompt: 0.00003 } },
    { usd: 0.03, per: 'letters' },
  ],
  [
    'speech that costs both ways can’t be told',
    'sound',
    { ...speech, pricing: { prompt: 0.00003, completion: 0.1 } },
    undefined,
  ],
  [
    'an hour written down, listed by the second',
    'sound',
    { ...transcription, pricing: { prompt: 0.0001 } },
    { usd: 0.36, per: 'hour' },
  ],
  [
    'an hour written down, listed by the hour',
    'sound',
    { ...transcription, pricing: { prompt: 0.22 } },
    { usd: 0.22, per: 'hour' },
  ],
]

for (const [why, section, listed, price] of prices) {
  test(`price of ${section}: ${why}`, () => {
    assert.deepEqual(priceOf({ ...plain, ...listed }, section, { tokensPerImage: 1000 }), price)
  })
}

test('the sample clip is one that the model can make', () => {
  const clips: [Omit<Reach, 'per'>, number, number][] = [
    [{ n: 8, steps: [4, 6, 8] }, 0, 6],
    [{ n: 4, steps: [2, 4] }, 0, 4],
    [{ n: 10, min: 5 }, 0, 5],
    [{ n: 10, min: 5 }, 8, 8],
    [{ n: 10, min: 6 }, 0, 6],
    [{ n: 3 }, 0, 3],
  ]
  for (const [reach, least, seconds] of clips) {
    const exampleSeconds = exampleOf({ usd: 1, per: 'second' }, { ...reach, per: 'seconds' }, least)
    assert.equal(exampleSeconds, seconds, JSON.stringify(reach))
  }
})
