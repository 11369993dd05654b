import assert from 'node:assert/strict'
import { test } from 'node:test'
import { promptText } from '../rules/instructions.ts'
import type { TaskId } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { PricingRule, RunEstimate, RunFacts, RunParams } from '../types/prices.ts'
import { estimate } from './estimate.ts'
import { smartResize, textTokens } from './estimates/token-counts.ts'
import { testEntry, testVideo, testView } from './test-entry.ts'

const photo = { width: 1024, height: 1024 }
const clip = { width: 1280, height: 720, duration: 5 }

interface Case {
  why: string
  entry: Partial<ModelEntry>
  prices: Record<string, number>
  task?: TaskId
  params?: RunParams
  facts?: Partial<RunFacts>
  /** The parts of the estimate that count here. */
  gives: Partial<Omit<RunEstimate, 'lines'>> & { lines?: string[] }
}

const GPT: Partial<ModelEntry> = {
  image: { aspects: [], maxN: 1, qualities: ['low'], defaultQuality: 'low' },
  pricing: { rule: 'image-quality-tokens', tokens: { low: 200 }, inputImageTokens: 1000 },
}
const GPT_PRICES = {
  'img.output_image.token': 0.00003,
  'img.input_text.token': 0.000005,
  'img.input_image.token': 0.000008,
}
const CHAT: Partial<ModelEntry> = { route: 'chat', makes: 'text' }
const CHAT_PRICES = { 'ep.prompt': 0.000001, 'ep.completion': 0.00001 }
const VIDEO: Partial<ModelEntry> = { route: 'video', makes: 'video', video: testVideo() }
const SECONDS: PricingRule = { rule: 'video-seconds', skus: [{ key: 'cents_per_second' }] }
const SEEDANCE: Partial<ModelEntry> = {
  ...VIDEO,
  pricing: {
    rule: 'seedance-tokens',
    family: '2.5',
    rates: [{ key: 'tokens' }],
    videoInputRates: [{ key: 'tokens_video' }],
  },
}
const LISTEN = { route: 'stt', makes: 'text', pricing: { rule: 'stt-duration' } } as const

const CASES: Case[] = [
  {
    why: 'each request of several pictures pays for the words',
    entry: GPT,
    prices: GPT_PRICES,
    params: { count: 4 },
    gives: { cost: 4 * 200 * 0.00003 + 4 * 8 * 0.000005, bound: 'exact' },
  },
  {
    why: 'tokens are known for squares alone',
    entry: GPT,
    prices: GPT_PRICES,
    params: { aspect: '16:9' },
    gives: { bound: 'max' },
  },
  {
    why: 'a discount may be in the picture prices or not',
    entry: GPT,
    prices: { ...GPT_PRICES, 'ep.discount': 0.1 },
    gives: {
      cost: null,
      unknown: "A discount applies and it isn't known whether the image prices include it",
    },
  },
  {
    why: 'a price went from the list',
    entry: { pricing: { rule: 'image-flat' } },
    prices: {},
    gives: {
      cost: null,
      unknown: 'OpenRouter doesn\'t list the price "output_image.image" any more',
    },
  },
  {
    why: 'each photo of a caption is a request, and a discount counts for all',
    entry: { ...CHAT, pricing: { rule: 'chat-tokens', media: 'estimate' } },
    prices: { ...CHAT_PRICES, 'ep.discount': 0.1 },
    task: 'caption',
    facts: { images: [photo, photo, photo] },
    gives: {
      cost: 0.9 * (3 * 0.01 + 3 * (1600 + textTokens(promptText('caption', ''))) * 0.000001),
      lines: ['Input ≈ 5.0K tokens (3 photos)', 'Answer: at most 3.0K tokens × $1.00e−5'],
      variable: { per: 0.000009, max: 3000, unit: 'token' },
    },
  },
  {
    why: 'Qwen sees a clip on its grid, 1,102 tokens and 35 of sound',
    entry: { ...CHAT, pricing: { rule: 'chat-tokens', media: 'qwen-omni' } },
    prices: CHAT_PRICES,
    task: 'ask',
    facts: { videos: [clip] },
    gives: { cost: 0.01 + (8 + 1102 + 35) * 0.000001 },
  },
  {
    why: 'a sound that is asked about counts too',
    entry: { ...CHAT, pricing: { rule: 'chat-tokens', media: 'estimate' } },
    prices: CHAT_PRICES,
    task: 'ask',
    facts: { sounds: [{ duration: 600 }] },
    gives: { cost: 0.01 + (8 + 19_200) * 0.000001 },
  },
  {
    why: 'speech that is listed by the hour',
    entry: LISTEN,
    prices: { 'ep.prompt': 0.36 },
    task: 'transcript',
    facts: { audioSeconds: 1800 },
    gives: { cost: 0.18, lines: ['1800 s of sound × $0.36/hour'] },
  },
  {
    why: 'speech that is listed by the second',
    entry: LISTEN,
    prices: { 'ep.prompt': 0.0001 },
    task: 'transcript',
    facts: { audioSeconds: 1800 },
    gives: { cost: 0.18, lines: ['1800 s of sound × $0.36/hour'] },
  },
  {
    why: 'Runware bills a least length, and takes nothing off',
    entry: {
      ...VIDEO,
      pricing: { rule: 'runware-rates', rates: [{ label: 'HD' }], minSeconds: 5 },
    },
    prices: { 'rw.HD': 0.1, 'ep.discount': 0.1 },
    params: { seconds: 3 },
    gives: { cost: 0.5, bound: 'exact', lines: ['5 s × $0.10 (HD) (bills at least 5 s)'] },
  },
  {
    why: 'Runware may bill the clips that go in',
    entry: {
      ...VIDEO,
      pricing: { rule: 'runware-rates', rates: [{ label: 'HD' }], clipSeconds: true },
    },
    prices: { 'rw.HD': 0.1 },
    params: { seconds: 5 },
    facts: { videos: [{ ...clip, duration: 7.2 }] },
    gives: { cost: 0.8, bound: 'max', lines: ["8 s × $0.10 (HD) (your clips' 8 s: at most)"] },
  },
  {
    why: 'each begun second of a clip that is changed',
    entry: {
      ...VIDEO,
      accepts: [{ kind: 'video', roles: ['source'], min: 1, max: 1, limits: {} }],
      video: testVideo({
        modes: [{ id: 'edit', label: 'a clip', inputs: { source: [1, 1] }, seconds: 'source' }],
      }),
      pricing: { rule: 'runware-rates', rates: [{ label: '' }] },
    },
    prices: { 'rw.': 0.1 },
    task: 'vedit',
    params: { seconds: 7.3 },
    facts: { videos: [{ ...clip, duration: 7.3 }] },
    gives: { cost: 0.8, bound: 'max', lines: ['8 s × $0.10'] },
  },
  {
    why: 'no rate of Runware’s is for these settings',
    entry: {
      ...VIDEO,
      pricing: { rule: 'runware-rates', rates: [{ label: 'HD', video: false }] },
    },
    prices: { 'rw.HD': 0.1 },
    params: { resolution: '1080p', audio: false },
    facts: { videos: [clip] },
    gives: { unknown: 'Runware lists no price for 1080p · silent with a clip going in' },
  },
  {
    why: 'prices in cents, with a discount',
    entry: { ...VIDEO, pricing: SECONDS },
    prices: { 'sku.cents_per_second': 10, 'ep.discount': 0.1 },
    params: { seconds: 5, resolution: '720p', audio: true },
    gives: {
      cost: 0.45,
      lines: ['5 s × $0.10 (720p · sound)'],
      basis: [
        'video-seconds: sku.cents_per_second = $0.1/s (listed ×100: divided by 100) × 5 s',
        '× (1 − 0.1) live discount',
      ],
    },
  },
  {
    why: 'a run costs a least amount',
    entry: { ...VIDEO, pricing: { ...SECONDS, skus: [{ key: 'second' }], minimum: 'least' } },
    prices: { 'sku.second': 0.1, 'sku.least': 1 },
    params: { seconds: 5, audio: false },
    gives: {
      cost: 1,
      lines: ['5 s × $0.10 (silent)', 'Minimum charge'],
      note: 'Model bills at least $1.00 a run',
    },
  },
  {
    why: 'Seedance counts tokens by size and length',
    entry: SEEDANCE,
    prices: { 'sku.tokens': 0.00001 },
    params: { resolution: '720p', aspect: '16:9', seconds: 5 },
    gives: {
      cost: 1.089,
      lines: ['108.9K video tokens (1280×720, 5 s) × $1.00e−5'],
    },
  },
  {
    why: 'Seedance 2.5 makes no 4K',
    entry: SEEDANCE,
    prices: {},
    params: { resolution: '4K' },
    gives: { unknown: 'No Seedance size table for 4K' },
  },
  {
    why: 'an upscale costs by what comes out',
    entry: { ...VIDEO, pricing: { rule: 'megapixel-seconds', maxMP: 8, key: 'mp' } },
    prices: { 'sku.mp': 0.01 },
    task: 'vup',
    params: { scale: 2 },
    facts: { videos: [{ width: 1920, height: 1080, duration: 10 }] },
    gives: { cost: 0.791016, lines: ['7.91 MP × 10.0 s × $0.01'] },
  },
]

for (const { why, entry, prices, task = 'create', params = {}, facts, gives } of CASES) {
  test(`the price of a run: ${why}`, () => {
    const all = { prompt: '', images: [], videos: [], audioSeconds: 0, ...facts }
    const { lines, ...rest } = estimate(testEntry(entry), task, params, all, testView(prices))
    const { lines: labels, cost, ...other } = gives
    const own = Object.fromEntries(
      Object.keys(other).map((key) => [key, rest[key as keyof typeof rest]]),
    )
    assert.deepEqual(own, other)
    if (labels)
      assert.deepEqual(
        lines.map(({ label }) => label),
        labels,
      )
    if (cost) assert.ok(Math.abs((rest.cost ?? 0) - cost) <= 5e-7, `${rest.cost}, not ${cost}`)
    else if (cost === null) assert.equal(rest.cost, null)
  })
}

test('old prices tell a cost that nothing is sent on, and a problem tells none', () => {
  const entry = testEntry({ pricing: { rule: 'image-flat' } })
  const facts = { prompt: '', images: [], videos: [], audioSeconds: 0 }
  const price = { 'img.output_image.image': 0.04 }
  const priced = (source: 'live' | 'researched') => {
    const view = testView(price, { source, problem: 'Old' })
    const { cost, unknown } = estimate(entry, 'create', {}, facts, view)
    return { cost, unknown }
  }
  assert.deepEqual(priced('researched'), { cost: 0.04, unknown: 'Old' })
  assert.deepEqual(priced('live'), { cost: null, unknown: 'Old' })
})

test('pictures are counted on a grid, within its pixels', () => {
  assert.deepEqual(smartResize(4000, 3000, 1_310_720), [1312, 960])
  assert.deepEqual(smartResize(640, 360, 655_360), [640, 352])
  assert.deepEqual(smartResize(10, 10, 655_360), [64, 64])
})
