import assert from 'node:assert/strict'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { type AskFields, type Caller, roundUsd } from '#packages/contracts'
import { MODEL, testApp } from '#packages/engine/test-app.ts'

const QUESTION = { role: 'user', content: 'x'.repeat(700) }

async function start(t: TestContext) {
  const app = await testApp(t, join(import.meta.dirname, '../..'))
  const { e } = app
  const turn = () => {
    const fields = { app: 'recipes', function: 'recipes.plan', origin: 'chat', what: 'Planning' }
    return e.runs.start(fields as Parameters<typeof e.runs.start>[0]).id
  }
  /** One answer, priced at about $0.005 for each 1,000 output tokens. */
  const make = (run: string | undefined, max: number, more: object = {}) => {
    const caller: Caller = { origin: 'app', app: 'recipes', ...(run && { run }) }
    const input = { model: MODEL, messages: [QUESTION], max, ...more }
    // An extension from somebody else, which the person is asked about before its other calls.
    const extension = { id: 'recipes', name: 'Recipes', isOn: () => true }
    return e.dispatch('models.make_text', input, caller, { extension })
  }
  /** The next ask, once it is answered. */
  const answer = async (value: string, edited?: string): Promise<AskFields> => {
    while (e.asks.waiting().length === 0) await new Promise(setImmediate)
    const [ask] = e.asks.waiting()
    assert.ok(ask)
    e.asks.answer(ask.id, value, edited)
    return ask
  }
  return { ...app, turn, make, answer }
}

test('an amount holds for a whole turn, and is asked for once', async (t) => {
  const { e, model, turn, make, answer } = await start(t)
  const run = turn()
  const first = make(run, 12_000)
  const { title, sub, cost = 0, from, quote } = await answer('most', '$0.05')
  assert.deepEqual(
    { title, sub, cost: roundUsd(cost), from, quote },
    {
      title: 'Let recipes spend about $0.06 for this answer?',
      sub: 'Claude Haiku 5.5, through OpenRouter. It never spends without your yes; an amount keeps the answer under it.',
      cost: 0.0602,
      from: 'recipes',
      quote: { who: 'Most for this answer', text: '$0.06' },
    },
  )
  await assert.rejects(first, {
    status: 403,
    line: 'This answer may cost about $0.06, more than the $0.05 you allowed.',
  })
  assert.equal(model.chats.length, 0)

  model.script({
    text: 'Soup.\nWith bread.',
    usage: { prompt_tokens: 1, completion_tokens: 1, cost: 0.04 },
  })
  const card = await make(run, 1000)
  assert.deepEqual({ summary: card.summary, cost: card.cost }, { summary: 'Soup.', cost: 0.04 })
  assert.deepEqual(e.runs.get(card.run)?.input, {}, 'the turn so far isn’t kept with each answer')
  await assert.rejects(make(run, 4000), {
    line: 'This answer would go past the $0.05 you allowed for it ($0.04 spent).',
  })

  e.runs.end(run, 'worked')
  const next = make(turn(), 4000)
  await answer('yes')
  assert.equal((await next).state, 'done')
})

test('answers made all at once share one ask, and stay under its amount together', async (t) => {
  const { e, turn, make, answer } = await start(t)
  const run = turn()
  for (const caller of [run, run, 'read-lzx1']) {
    const before = e.runs.costOf(run) ?? 0
    const all = Array.from({ length: 30 }, () => make(caller, 1000))
    if (before === 0 || caller !== run) await answer('most', '$0.05')
    const ends = await Promise.allSettled(all)
    assert.equal(e.asks.waiting().length, 0)
    const passed = ends.filter(({ status }) => status === 'fulfilled').length
    assert.ok(passed > 0 && passed < 10, `${passed} passed`)
    assert.ok((e.runs.costOf(run) ?? 0) <= 0.05)
  }
})

test('what came of an answer that broke off counts too', async (t) => {
  const { e, model, turn, make, answer } = await start(t)
  const run = turn()
  model.script({ text: 'x'.repeat(40_000), error: { message: 'gone' } })
  const broken = make(run, 1000)
  await answer('most', '0.05')
  await assert.rejects(broken)
  const [spent = 0] = e.runs.children(run).map(({ cost }) => cost)
  assert.ok(spent > 0.045, `${spent} dollars`)
  await assert.rejects(make(run, 1000), /would go past the \$0\.05/)
})

for (const [edited, allowed] of [
  ['$0.01', true],
  ['.01', true],
  ['1,000.50', true],
  ['less than $0.01', true],
  ['1 cent', false],
  ['0,01', false],
] as const) {
  test(`“${edited}” is ${allowed ? 'an' : 'no'} amount of dollars`, async (t) => {
    const { turn, make, answer } = await start(t)
    const run = turn()
    const text = make(run, 1000)
    await answer('most', edited)
    if (allowed) return assert.equal((await text).state, 'done')
    await assert.rejects(text, { line: 'That amount isn’t a number of dollars.' })
    const again = make(run, 1000)
    await answer('no')
    await assert.rejects(again, { line: 'You said no to spending on this answer.' })
  })
}

test('nobody is asked for the person’s own press, and nothing is allowed under a read', async (t) => {
  const { e, model, make, answer } = await start(t)
  const picture = { role: 'user', content: 'What is this?', images: ['/home/ann/photo.png'] }
  const input = { model: MODEL, messages: [picture] }
  await e.dispatch('models.make_text', input, { origin: 'button', user: true })
  assert.deepEqual(model.chats[0]?.messages, [{ role: 'user', content: 'What is this?' }])

  for (const _ of ['first', 'second']) {
    const byName = make('read-lzx1', 1000, { model: 'Claude Haiku 5.5' })
    const { title, cost } = await answer('yes')
    assert.equal(title, 'Let recipes spend less than $0.01 for this answer?')
    assert.ok(cost)
    await byName
  }
})
