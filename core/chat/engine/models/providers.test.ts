import assert from 'node:assert/strict'
import { test } from 'node:test'
import { saying, testEngine } from '../test-engine.ts'
import { EFFORTS_KEY, withMemory } from './picker.ts'
import { providersOf } from './providers.ts'

const LUNA = '@openrouter/openai/gpt-5.6-luna'

test('the judge scores every question, and says why when it can’t', async (t) => {
  const answers = { far: { type: 'score', score: 2 }, yes: { type: 'noul', noul: 0.7 } }
  const { e, sent } = await testEngine(t, {
    key: 'k',
    answer: () => ({ answers: { ...answers, odd: { type: 'choice' } }, usage: { cost: 0.01 } }),
  })
  const judge = providersOf(e).judge
  assert.equal(judge?.off(), undefined)
  const asked = await judge?.score(
    { request: 'hello' },
    {
      far: { instruction: 'How far?', levels: ['near', 'far'] },
      yes: { instruction: 'Is it?', yes: 'it is', no: 'it isn’t' },
      odd: { instruction: 'Odd?', yes: 'odd', no: 'even' },
      gone: { instruction: 'Gone?', levels: ['here', 'gone'] },
    },
  )
  assert.deepEqual(asked, { scores: { far: 2, yes: 0.7, odd: 0, gone: 0 }, cost: 0.01 })
  const { far, yes } = Object(sent[0]?.questions)
  assert.deepEqual(far.criteria, ['near', 'far'])
  assert.deepEqual(yes.criteria, { true: 'it is', false: 'it isn’t' })

  const { e: bare } = await testEngine(t)
  const without = providersOf(bare)
  assert.equal(without.judge?.off(), 'No judge: connect OpenRouter')
  assert.equal(await without.small?.model(), undefined)
  assert.equal(await without.balance(), 0)
})

test('the agent loop charges a turn’s rounds itself, and a summary counts for who wrote it', async (t) => {
  const { e, sent } = await testEngine(t, {
    key: 'k',
    answer: ({ stream }) => saying(stream ? 'Hi.' : '{"summary":"Cats."}', 0.02),
  })
  const { chat, summarise } = providersOf(e)
  const reply = await chat({ model: LUNA, messages: [{ role: 'user', content: 'Hi' }], tools: [] })
  assert.deepEqual([reply.text, reply.cost], ['Hi.', 0.02])
  assert.deepEqual(e.runs.since(0), [])

  const fields = { app: 'chat', function: 'chat.reply', origin: 'chat', what: 'Cats' } as const
  const { id } = e.runs.start({ ...fields, provider: 'My Box' })
  assert.deepEqual(await summarise('Sum up', 'About cats', id), { text: 'Cats.', cost: 0.02 })
  assert.deepEqual([sent[1]?.model, sent[1]?.max_tokens], ['anthropic/claude-haiku-5.5', 1500])
  const { provider, cost, elsewhere } = e.runs.get(id) ?? {}
  assert.deepEqual([provider, cost, elsewhere], ['My Box', 0.02, { OpenRouter: 0.02 }])
})

test('a chat’s model is known by its name, window and what it takes', async (t) => {
  const { e } = await testEngine(t, { key: 'k' })
  const { modelOf, contextOf, sees, balance } = providersOf(e)
  assert.deepEqual(modelOf(LUNA), { name: 'GPT-5.6 Luna', logo: 'openai', provider: 'OpenRouter' })
  assert.equal(contextOf(LUNA), 400_000)
  assert.equal(sees(LUNA), true)
  assert.deepEqual([modelOf('x/y'), contextOf('x/y'), sees('x/y')], [undefined, undefined, false])
  assert.equal(await balance(), 4)
})

test('the picker remembers the thinking of its model, where the model offers it', async (t) => {
  const { e } = await testEngine(t, { key: 'k' })
  const picked = async () => (await withMemory(e, providersOf(e))).pick
  assert.deepEqual(await picked(), { model: LUNA })
  e.store.settings.set(EFFORTS_KEY, { [LUNA]: 'high' })
  assert.deepEqual(await picked(), { model: LUNA, effort: 'high' })
  e.store.settings.set(EFFORTS_KEY, { [LUNA]: 'max' })
  assert.deepEqual(await picked(), { model: LUNA })
})
