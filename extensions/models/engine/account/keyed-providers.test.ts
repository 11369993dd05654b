import assert from 'node:assert/strict'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { present } from '#packages/contracts'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { type Keychain, refusedSecrets } from '#packages/store'
import { models } from '../bound.ts'
import type { FirstRunProviders } from '../types.ts'

const CHECKING = { state: 'checking' }

/** Anthropic and OpenAI know one key; `answers` is what they give for it. */
async function start(t: TestContext, env: Record<string, string> = {}, keychain?: Keychain) {
  const asked: string[] = []
  const answers = { status: 200 }
  const app = await testApp(t, join(import.meta.dirname, '../..'), {
    env,
    ...present({ keychain }),
    async fetch(url, init) {
      asked.push(String(url))
      const good = JSON.stringify([...new Headers(init?.headers)]).includes('a-good-key')
      return Response.json({ data: [] }, { status: good ? answers.status : 401 })
    },
  })
  const { keyed } = inEngine(app.e, models)
  return {
    ...app,
    asked,
    answers,
    keyed,
    async states() {
      const { anthropic, openai } = (await app.ask<FirstRunProviders>('GET /setup/providers')).body
      return { anthropic, openai }
    },
  }
}

test('the first run connects Anthropic and OpenAI by a pasted key', async (t) => {
  const { ask, asked, answers, keyed, states, e } = await start(t, { OPENAI_API_KEY: 'from-env' })
  const off = { state: 'not_connected' }
  const on = { state: 'connected' }
  assert.deepEqual(await states(), { anthropic: off, openai: on })

  const before = asked.length
  assert.deepEqual((await ask('POST /setup/providers/anthropic/key', {})).body, CHECKING)
  assert.deepEqual((await states()).anthropic, { ...off, error: 'wrong_key' })
  assert.equal(asked.length, before)

  for (const [key, status, shown] of [
    ['a-bad-key', 200, { ...off, error: 'wrong_key' }],
    ['a-good-key', 500, { ...off, error: 'offline' }],
    [' a-good-key ', 200, on],
  ] as const) {
    answers.status = status
    assert.deepEqual((await ask('POST /setup/providers/anthropic/key', { key })).body, CHECKING)
    await keyed.settled()
    assert.deepEqual((await states()).anthropic, shown)
  }

  await e.models.providers.remove('anthropic')
  assert.deepEqual((await states()).anthropic, off)

  const { status, body } = await ask('POST /setup/providers/openrouter/key', { key: 'a-good-key' })
  assert.equal(status, 404)
  assert.equal(
    (body as { error?: string }).error,
    'The first run connects anthropic and openai with a key, not openrouter.',
  )
})

test('a good key that this device can’t keep isn’t told as a wrong one alone', async (t) => {
  const { ask, keyed, states } = await start(t, {}, refusedSecrets('No keyring.', 'Set one up.'))
  await ask('POST /setup/providers/openai/key', { key: 'a-good-key' })
  await keyed.settled()
  assert.deepEqual((await states()).openai, {
    state: 'not_connected',
    error: 'wrong_key',
    line: 'No keyring.',
    fix: 'Set one up.',
  })
})

test('what a message costs: by the library, else by the listing, in the model’s own name', async (t) => {
  const { e, keyed } = await start(t)
  const { library, listing } = e.models
  const haiku = library.get('anthropic/claude-haiku-5.5')
  t.mock.method(library, 'get', (id: string) =>
    id === haiku?.id ? { ...haiku, tokens: { in: 0.000001, out: 0.000002 } } : undefined,
  )
  t.mock.method(listing, 'find', (id: string) =>
    id === 'anthropic/claude-sonnet-5.5'
      ? { id, name: 'Anthropic: Sonnet: 5', pricing: { prompt: 0.000003, completion: 0.000015 } }
      : undefined,
  )
  const { costs } = await keyed.state()
  assert.deepEqual(
    costs.anthropic.map(({ name, usd }) => [name, Number(usd.toFixed(9))]),
    [
      ['Sonnet: 5', 0.015996],
      [haiku?.name, 0.003733],
    ],
  )
  assert.deepEqual(costs.openai, [])
})
