import assert from 'node:assert/strict'
import { test } from 'node:test'
import { z } from 'zod'
import { events } from '#packages/events'
import { memoryKeychain, modelsCore } from '#packages/models'
import { runs } from '#packages/runs'
import { openStore } from '#packages/store'
import { createLlm } from './create-llm.ts'

test('what OpenRouter charges reaches its month, and at the limit it hears nothing more', async (t) => {
  const asked: { messages: { content: string }[] }[] = []
  const store = openStore({ home: '/scratch', memory: true })
  const all = runs(store, events())
  const models = modelsCore({
    store,
    runs: all.sums,
    async fetch(url, options) {
      if (!String(url).endsWith('/chat/completions')) throw new TypeError('offline')
      asked.push(JSON.parse(String(options?.body)))
      const content = asked.length === 1 ? 'hello' : '{"n": 3}'
      const usage = { prompt_tokens: 10, completion_tokens: 2, cost: 4.75 }
      return Response.json({ choices: [{ message: { content }, finish_reason: 'stop' }], usage })
    },
    sleep: async () => {},
    keychain: memoryKeychain({ 'provider.openrouter': 'sk-or-1' }),
    env: {},
    mac: false,
  })
  t.after(models.stop)
  store.settings.set('spending', { limits: { openrouter: 10 } })

  const llm = createLlm({ models })
  const contract = { system: 'Count.', schema: z.object({ n: z.number() }) }
  const { id } = all.start({ app: 'lab', function: 'lab.run', origin: 'app', what: 'Counting' })
  const run = {
    cost: (dollars: number) => all.cost(id, dollars),
    provider: (provider: string) => void all.update(id, { provider }),
    step: () => ({ id: '', done() {}, failed() {}, waiting() {} }),
  }
  const { tries, usage } = await llm.run('writer', contract, 'sheep', { run })
  assert.deepEqual({ tries, usage }, { tries: 2, usage: { in: 20, out: 4 } })
  assert.match(asked[1]?.messages.at(-1)?.content ?? '', /^That answer has these problems:/)
  assert.equal(models.ledger.monthOf('openrouter')?.total, 9.5)

  run.cost(0.5)
  await assert.rejects(llm.run('writer', contract, 'sheep', { run }), {
    message:
      'Your monthly spending on OpenRouter of $10.00 (the number you set) is used up: $10.00 is spent.',
    status: 402,
  })
  assert.equal(asked.length, 2)

  store.settings.set('spending', { limits: { openrouter: 10.1 } })
  const atOnce = Array.from({ length: 20 }, () => llm.run('writer', contract, 'sheep', { run }))
  const ends = await Promise.allSettled(atOnce)
  const passed = ends.filter(({ status }) => status === 'fulfilled').length
  assert.ok(passed > 0 && passed < 10, `${passed} of 20 answers fit in $0.10 by their estimates`)
  store.settings.set('spending', { limits: { openrouter: 100 } })
  assert.equal(models.ledger.monthOf('openrouter')?.left, 90 - passed * 4.75, 'nothing stays held')
})
