import assert from 'node:assert/strict'
import { test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import type { Card } from '#packages/contracts'
import { defineAgent } from '../define.ts'
import { record } from '../record.ts'
import { steering } from '../steering.ts'
import { turn } from '../turn/turn.ts'
import { reach } from './reach.ts'
import type { Call, HereOptions } from './types.ts'

const { here, talkOf } = reach({ defineAgent, record, steering, turn })
const MODEL = '@openrouter/anthropic/claude-haiku-5.5'

const AGENT = defineAgent({
  name: 'notes',
  owner: 'notes',
  role: 'agent',
  runners: ['builtin'],
  session: 'chat',
  directives: () => 'You keep notes.',
  empty: {},
  allow: ['notes.*'],
  named: ['notes.list_notes'],
  writes: [],
})

const ROW = {
  name: 'notes.list_notes',
  app: 'notes',
  tier: 'read',
  says: 'Lists the notes',
  effect: ['reads'],
  input: { type: 'object', properties: { day: { type: 'number' } } },
}

type Answer = Partial<Card> | (() => Promise<Partial<Card>>)

/** An engine whose model gives these answers, and what it was asked. */
function engineOf(...answers: Answer[]) {
  const asked: { name: string; input: Record<string, unknown> }[] = []
  const call: Call = async (name, input) => {
    asked.push({ name, input: input as Record<string, unknown> })
    const card = { state: 'done', summary: name, made: [], run: 'r' }
    if (name === 'apps.list_functions') return { ...card, data: [ROW, ROW] }
    if (name !== 'models.make_text') return { ...card, data: ['milk'] }
    const answer = answers.shift() ?? {}
    return { ...card, ...(typeof answer === 'function' ? await answer() : answer) }
  }
  return { asked, here: (more: Partial<HereOptions> = {}) => here({ model: MODEL, call, ...more }) }
}

test('an agent works with the functions and the model that the engine gives it', async () => {
  const list = { id: 'c1', name: 'notes_list_notes', args: { day: 1 } }
  const engine = engineOf(
    { cost: 0.25, data: { calls: [list], tokens: { in: 9, out: 1 }, model: MODEL } },
    { data: { text: 'You have milk.' } },
  )
  const { lines, turn } = await engine.here({ allow: ['notes.*'], max: 500, effort: 'low' })
  assert.equal(lines.length, 1)
  assert.match(lines[0] ?? '', /notes\.list_notes/)

  const result = await turn(AGENT, { session: 'works', text: 'What do I have?', state: {} })
  assert.deepEqual(
    engine.asked.map(({ name }) => name),
    ['apps.list_functions', 'models.make_text', 'notes.list_notes', 'models.make_text'],
  )
  const { tools, ...request } = engine.asked[1]?.input ?? {}
  assert.deepEqual(request, {
    model: MODEL,
    messages: [
      { role: 'system', content: 'You keep notes.' },
      { role: 'user', content: 'What do I have?' },
    ],
    max: 500,
    effort: 'low',
  })
  assert.deepEqual(engine.asked[2]?.input, { day: 1 })
  assert.deepEqual(result.handback, {
    said: 'You have milk.',
    things: [],
    opens: [],
    changed: [],
    cost: 0.25,
  })

  const [talk, ...others] = talkOf('works').turns
  assert.deepEqual(others, [])
  const { run, asked, state, calls, cost, handback, now } = talk ?? {}
  assert.deepEqual(
    { run, asked, state, calls, cost, handback, now },
    {
      run: result.run,
      asked: 'What do I have?',
      state: 'done',
      calls: 1,
      cost: 0.25,
      handback: result.handback,
      now: undefined,
    },
  )
  const sent = talk?.trace.filter((event) => event.kind === 'sent')
  assert.deepEqual(
    sent?.map(({ messages, tools }) => [messages, tools]),
    [
      [2, ['search', 'call', 'notes_list_notes']],
      [4, ['search', 'call', 'notes_list_notes']],
    ],
  )
})

test('a turn that the person won’t pay for fails with their no', async () => {
  const line = 'You said no to spending on this answer.'
  const refused = () => Promise.reject(Object.assign(new Error(line), { fix: 'Ask again.' }))
  const { turn } = await engineOf(refused).here()
  await assert.rejects(turn(AGENT, { session: 'refused', text: 'Draw it', state: {} }), {
    line,
    fix: 'Ask again.',
    status: 403,
  })
  const [talk] = talkOf('refused').turns
  assert.deepEqual(
    { state: talk?.state, line: talk?.line, needs: talk?.handback?.needs },
    { state: 'failed', line, needs: line },
  )
})

test('a screen steers the turn that works, and stops it', async () => {
  assert.equal(talkOf('steered', { steer: 'Hello?' }).steered, false)
  const answers = [Promise.withResolvers<Partial<Card>>(), Promise.withResolvers<Partial<Card>>()]
  const { turn } = await engineOf(
    ...answers.map(
      ({ promise }) =>
        () =>
          promise,
    ),
  ).here()
  const working = turn(AGENT, { session: 'steered', text: 'Write', state: {} })
  await wait(1)
  assert.equal('steered' in talkOf('steered', { steer: '  ' }), false)
  assert.equal(talkOf('steered', { steer: ' Shorter ' }).steered, true)
  answers[0]?.resolve({ data: { text: 'A long one' } })
  await wait(1)

  const { turns } = talkOf('steered', { steer: 'Never read' })
  talkOf('steered', { stop: turns[0]?.run })
  answers[1]?.resolve({ data: { calls: [{ id: 'c1', name: 'none', args: {} }] } })
  assert.equal((await working).ended, 'stopped')
  const [talk] = talkOf('steered').turns
  assert.equal(talk?.state, 'stopped')
  assert.deepEqual(talk?.steers, [
    { text: 'Shorter', step: 0 },
    { text: 'Never read', next: true },
  ])
})

test('what is no model on a provider is refused before anything is called', async () => {
  const engine = engineOf()
  await assert.rejects(engine.here({ model: 'anthropic/claude-haiku-5.5', allow: ['*'] }), {
    line: '“anthropic/claude-haiku-5.5” is not a model on a provider: a pick is “@provider/model”.',
  })
  assert.deepEqual(engine.asked, [])
  await assert.rejects(
    here({ model: MODEL, allow: ['*'] }),
    /@tessary\/agent reaches The Tessary only inside an extension’s child/,
  )
})
