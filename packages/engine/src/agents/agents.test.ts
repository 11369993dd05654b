import assert from 'node:assert/strict'
import { once } from 'node:events'
import { type TestContext, test } from 'node:test'
import { defineAgent } from '#packages/agent'
import { engine } from '../engine.ts'

const BOX = 'http://localhost:1/v1'

const agent = defineAgent({
  name: 'baker',
  owner: 'oven',
  role: 'agent',
  runners: ['builtin'],
  session: 'baking',
  directives: () => 'You bake.',
  empty: {},
  allow: ['*'],
  writes: [],
})

/**
 * An engine with a model server of the person’s own and OpenRouter behind its `fetch`; `answer`
 * says what the model or the judge answers.
 */
async function kitchen(
  t: TestContext,
  answer: (body: Record<string, unknown>, signal?: AbortSignal | null) => unknown,
) {
  const e = engine({
    memory: true,
    quiet: true,
    env: { OPENROUTER_API_KEY: 'a-key' },
    async fetch(url, init) {
      if (init?.body) return Response.json(await answer(JSON.parse(String(init.body)), init.signal))
      if (String(url).startsWith(BOX)) return Response.json({ data: [{ id: 'org/tiny' }] })
      return Response.json({ data: { total_credits: 5, total_usage: 1 } })
    },
  })
  t.after(() => e.close())
  await e.models.who.refresh(true)
  await e.models.providers.connect('address', { address: BOX, name: 'My Box' })
  const { id: run } = e.runs.start({ app: 'oven', function: 'oven.bake', origin: 'app', what: '' })
  const runner = { kind: 'builtin', model: '@my-box/org/tiny' } as const
  return { e, run, input: { run, session: 'bread', text: 'Bake.', state: {}, runner } }
}

test('a turn’s run names its worker’s provider from the start, whoever else is paid', async (t) => {
  const named: unknown[] = []
  const { e, run, input } = await kitchen(t, ({ questions }) => {
    named.push(e.runs.get(run)?.provider)
    if (questions) return { answers: {}, usage: { cost: 0.25 } }
    return { choices: [{ message: { content: 'Baked.' }, finish_reason: 'stop' }] }
  })
  const { text, cost } = await e.agents.turn(agent, { ...input, judged: true })
  const { provider, elsewhere } = e.runs.get(run) ?? {}
  assert.deepEqual(
    { text, cost, named, provider, elsewhere },
    {
      ...{ text: 'Baked.', cost: 0.25, named: ['My Box', 'My Box'] },
      ...{ provider: 'My Box', elsewhere: { OpenRouter: 0.25 } },
    },
  )
})

test('stopping its run ends a turn’s request to a model', async (t) => {
  const asked = Promise.withResolvers<void>()
  const { e, run, input } = await kitchen(t, async (_, signal) => {
    asked.resolve()
    await once(signal ?? assert.fail(), 'abort')
    signal?.throwIfAborted()
  })
  const turn = e.agents.turn(agent, input)
  await asked.promise
  e.runs.stop(run)
  assert.equal((await turn).ended, 'stopped')
})
