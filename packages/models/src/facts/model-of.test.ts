import assert from 'node:assert/strict'
import { test } from 'node:test'
import { makerOf } from './makers.ts'
import { modelOf } from './model-of.ts'
import type { ListedModel } from './types.ts'
import { aboutOf } from './words.ts'

const listed: ListedModel = {
  id: 'anthropic/claude-sonnet-5.5',
  name: 'Anthropic: Claude Sonnet 5.5',
  description: 'Writes  well.\nCodes well. And it can also be...',
  created: 0,
  context: 200_000,
  inputs: ['file', 'image', 'text', 'smell'],
  outputs: ['text'],
  pricing: { prompt: 0.000003, completion: 0.000015 },
  params: ['reasoning', 'tools'],
}

test('a text model as it is listed', () => {
  assert.deepEqual(modelOf(listed), {
    id: 'anthropic/claude-sonnet-5.5',
    name: 'Claude Sonnet 5.5',
    section: 'text',
    maker: { id: 'anthropic', name: 'Anthropic' },
    logo: 'anthropic',
    line: 'Answers. Reads words, photos and files.',
    best: 'Answers. Reads words, photos and files',
    about: 'Writes well. Codes well.',
    takes: ['words', 'pictures', 'files'],
    makes: ['words'],
    reach: { n: 300, per: 'pages' },
    example: 100,
    context: 200_000,
    efforts: ['low', 'medium', 'high'],
    structured: false,
    tools: true,
    tokens: { in: 0.000003, out: 0.000015 },
    defaultIn: [],
    price: { usd: 0.016, per: 'message', about: true },
  })
})

test('a model of changing price has no rates, which would earn money with each call', () => {
  const description = modelOf({ ...listed, pricing: { prompt: -1, completion: -1 } })
  assert.deepEqual(
    { price: description?.price, tokens: description?.tokens },
    { price: null, tokens: undefined },
  )
})

test('a pick’s words go before the line of worth, and both before the listing', () => {
  const video: ListedModel = {
    ...listed,
    id: 'google/veo-3.1',
    outputs: ['video'],
    video: {
      durations: [8, 4, 6],
      resolutions: ['4k', '1080p', '720p'],
      skus: { duration_seconds_with_audio: 0.4 },
    },
  }
  const worth = { id: video.id, section: 'video', line: 'Google’s best.', upTo: 30 } as const
  const description = modelOf(video, { id: video.id, line: 'Long clips.', upTo: 60 }, worth)

  assert.deepEqual(
    { line: description?.line, best: description?.best, worth: description?.worth },
    { line: 'Long clips.', best: 'Google’s best', worth: worth.line },
  )
  assert.deepEqual(
    { makes: description?.makes, quality: description?.quality },
    { makes: ['video', 'sound'], quality: ['720p', '1080p', '4K'] },
  )
  assert.deepEqual(description?.reach, { n: 60, per: 'seconds' })
  assert.deepEqual(modelOf(video)?.reach, { n: 8, per: 'seconds', steps: [4, 6, 8] })
  assert.equal(modelOf(video)?.logo, 'google')
})

for (const [outputs, section] of [
  [['text', 'image'], 'image'],
  [['text', 'decisions', 'video'], 'decision'],
  [['text', 'audio'], 'sound'],
  [['embeddings'], undefined],
] as const) {
  test(`what puts out ${outputs.join(' and ')} is ${section ?? 'no model for us'}`, () => {
    assert.equal(modelOf({ ...listed, outputs: [...outputs] })?.section, section)
  })
}

test('a maker is known by the id, else by how the name begins', () => {
  const google = { id: 'google', name: 'Google' }
  for (const [id, maker, logo] of [
    ['~anthropic/claude-latest', { id: 'anthropic', name: 'Anthropic' }, 'anthropic'],
    ['google/lyria-3', google, 'google'],
    ['google/gemini-4-argon', google, 'gemini'],
    ['acme/m1', { id: 'acme', name: 'Acme' }, 'acme'],
    ['constructor/m1', { id: 'constructor', name: 'Acme' }, 'constructor'],
  ] as const) {
    assert.deepEqual(makerOf({ id, name: 'Acme: M1' }), { maker, logo }, id)
  }
})

test('a description that was cut short ends with its last whole sentence, if it has one', () => {
  for (const [description, about] of [
    ['One. Two. And th...', 'One. Two.'],
    ['One and tw...', 'One and tw…'],
    [' One\n\nand  two. ', 'One and two.'],
  ] as const) {
    assert.equal(aboutOf({ description }), about)
  }
})
