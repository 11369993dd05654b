import assert from 'node:assert/strict'
import { test } from 'node:test'
import { testModels } from '../test-models.ts'
import type { AddData } from '../types.ts'

const SERVED = {
  id: 'org/poet-8b',
  pipeline_tag: 'text-generation',
  inferenceProviderMapping: [{ provider: 'together', status: 'live' }],
}
const ALL = [SERVED, { id: 'org/poet-tiny', pipeline_tag: 'text-generation' }]

/** Hugging Face’s hub, which finds a model by any word of its id. */
async function hub(url: string | URL | Request) {
  const { pathname, searchParams } = new URL(String(url))
  if (pathname !== '/api/models') return Response.json({ data: [] })
  const words = searchParams.get('search')?.toLowerCase().split(' ') ?? []
  const models = searchParams.has('inference_provider') ? [SERVED] : ALL
  return Response.json(models.filter(({ id }) => words.some((word) => id.includes(word))))
}

test('a searched provider gives the model of that id, or the best for words', async (t) => {
  const env = { OPENROUTER_API_KEY: 'a-key', HUGGINGFACE_API_KEY: 'a-key' }
  const { ask } = await testModels(t, { env, fetch: hub })
  const add = async (input: object) => {
    const sent = { provider: 'Hugging Face', ...input }
    const { status, body } = await ask<AddData>('POST /models/add', sent)
    return [status, body.line]
  }
  for (const [input, status, line] of [
    [{}, 400, 'Give Hugging Face a model id or words to search for.'],
    [{ model: 'org/prose' }, 404, 'Hugging Face has no model called “org/prose”.'],
    [
      { model: 'org/poet-tiny' },
      400,
      'org/poet-tiny can’t run on Hugging Face’s inference: nobody serves it there.',
    ],
    [
      { query: 'tiny' },
      404,
      'Nothing for “tiny” runs on Hugging Face’s inference. Found: org/poet-tiny.',
    ],
    [{ query: 'prose' }, 404, 'Hugging Face has nothing for “prose”.'],
    [{ query: 'poet' }, 200, 'Added poet-8b to your library, on Hugging Face.'],
    [{ model: 'Org/Poet-8B' }, 200, 'poet-8b is already in your library, on Hugging Face.'],
  ] as const) {
    assert.deepEqual(await add(input), [status, line])
  }
})
