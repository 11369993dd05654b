import assert from 'node:assert/strict'
import { readdirSync } from 'node:fs'
import { test } from 'node:test'
import { startOf } from '#packages/agent'
import type { Caller, Card } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import { goingTurn } from '#packages/programs'
import { scratchHome } from '../../../../tests/scratch-home.ts'
import { agent } from '../../agent/index.ts'
import { findRecord } from '../automations/records.ts'
import { startSpaces } from '../automations/test-automations.ts'
import { threadOf } from '../automations/thread.ts'
import { spaces } from '../bound.ts'
import { foundations } from '../sources/foundations.ts'
import { maker } from './maker.ts'
import { stateOf } from './state-of.ts'

const PROGRAM = "when({ every: '1d 08:00' })\nkeep('Green', { title: 'Tea' })\n"
const CHAT: Caller = { origin: 'chat', agent: 'chat' }

const calling = (name: string, args = {}) => ({ calls: [{ name, arguments: args }] })
const calls = (name: string) => calling('call', { name, args: {} })

async function ended({ tasks, runs }: Engine, { task = '', run }: Pick<Card, 'task' | 'run'>) {
  for (;;) {
    const current = tasks.get(task)
    if (current?.state !== 'working' && current) return { ...current, run: runs.get(run)?.state }
    await new Promise((goOn) => setTimeout(goOn, 5))
  }
}

test('it starts within its budget', () => {
  const { total, budget } = startOf(agent, 'builtin')
  assert.ok(total <= budget, `${total} tokens`)
})

test('the agent writes an automation and tries it; the person’s approval is left to them', async (t) => {
  const { add, e, model, space, within } = await startSpaces(t, { home: scratchHome() })
  const read = { tier: 'read' as const, effect: ['reads' as const] }
  add('gmail.read', () => assert.fail('it was read'), read)
  add('tessary.send_notice', () => assert.fail('it was sent'), { effect: ['sends'] })
  model.script(
    calling('write_file', { path: 'program.js', content: PROGRAM }),
    calling('write_file', { path: 'automation.json', content: '{"paused":true}' }),
    calling('read_file', { path: 'LANGUAGE.md' }),
    ...['spaces.delete', 'gmail.read', 'tessary.send_notice'].map(calls),
    calling('save', { name: 'Morning tea', about: 'Names a tea each day' }),
    calling('try'),
    { text: 'It names a tea each morning. Its try kept one.' },
  )
  const input = { space: 'Garden', action: 'set-up', want: ' Name a tea each morning ' }
  const card = await e.dispatch('spaces.automation', input, CHAT)
  assert.equal(card.summary, 'Setting it up in Garden: Name a tea each morning')
  assert.equal(card.open, `#/spaces/${space}/automation/name-a-tea-each-morning`)
  const { state, summary, run } = await ended(e, card)
  assert.deepEqual(
    { state, summary, run },
    { state: 'done', summary: 'It names a tea each morning.', run: 'worked' },
  )

  const record = within(() => findRecord(space, 'name-a-tea-each-morning'))
  const results = e.sessions
    .of(record.session ?? '')
    .flatMap((entry) => (entry.kind === 'result' ? (entry.result?.split('\n', 1) ?? []) : []))
  assert.deepEqual(results, [
    'Wrote program.js.',
    "Not run: automation.json is the automation's own record. Write program.js, scripts/ or assets/.",
    '# Writing an automation here',
    "Not run: the automation agent doesn't call spaces.delete.",
    "Not run: none of this space's sources reads through gmail.read, so it isn't called now. A program may still call it.",
    "Not run: the automation agent doesn't call tessary.send_notice itself; it sends or changes something. Write it in program.js as call('tessary.send_notice', …): try holds it back, and a run of the approved program that is on calls it.",
    'Saved “Morning tea”. Wrote program.js +2. It is not approved: the person approves it in Spaces. Now try it once.',
    'Ran it once, holding back what it changes: it would keep “Tea” · $0.00',
  ])
  const thread = within(() => threadOf(space, record.name))
  assert.partialDeepStrictEqual(thread, {
    automation: { title: 'Morning tea', state: 'New: never approved', on: false, atWork: false },
    program: PROGRAM,
    working: null,
  })
  assert.equal(
    within(() => spaces().files.automations.home(record).exists('LANGUAGE.md')),
    false,
  )
})

test('what is said while it works goes into that work, and so does the end of its job', async (t) => {
  const { e, model, within, space } = await startSpaces(t)
  model.script({ hangs: true, text: 'Let me' })
  const request = { space, want: 'Name a tea' }
  const card = await e.dispatch('spaces.automation', { ...request, action: 'set-up' }, CHAT)
  const change = { ...request, action: 'change', name: 'name-a-tea', want: 'A green one' }
  const { summary, task } = await e.dispatch('spaces.automation', change, CHAT)
  assert.match(summary, /^Said to the agent at work/)
  assert.equal(task, undefined)
  const { id, session = '' } = within(() => findRecord(space, 'name-a-tea'))
  const end = { state: 'worked' as const, secs: 3, head: 'Read the page' }
  const job = { job: 'run-1', fn: 'web.read', words: 'Reading', owner: { session }, end }
  const wake = () => within(() => maker().wake({ ...job, head: end.head, text: 'It says Hi.' }))
  assert.equal(wake(), true)
  assert.equal(within(() => goingTurn(id))?.task, card.task)
  await model.asked(1)
  const stopping = within(() => e.tasks.stop(card.task ?? ''))
  // A stopped turn hears nothing more: the job opens a turn of its own, unless the automation is gone.
  assert.equal(wake(), true)
  const next = within(() => goingTurn(id))?.task ?? ''
  assert.notEqual(next, card.task)
  await stopping
  const stopped = await ended(e, card)
  assert.deepEqual({ state: stopped.state, run: stopped.run }, { state: 'stopped', run: 'stopped' })
  await ended(e, { task: next, run: '' })
  await e.dispatch('spaces.automation', { space, action: 'trash', name: 'name-a-tea' }, CHAT)
  assert.equal(wake(), false)
})

test('what is said to its task goes into the work too; what comes too late begins the next', async (t) => {
  const { e, model, space } = await startSpaces(t)
  const { promise: after, resolve: answer } = Promise.withResolvers<void>()
  const last = Promise.withResolvers<void>()
  model.script(
    { after, ...calling('save', { name: 'Tea', program: PROGRAM }) },
    { after: last.promise, text: 'Done.' },
  )
  const input = { space, action: 'set-up', want: 'Name a tea' }
  const { task = '' } = await e.dispatch('spaces.automation', input, CHAT)
  await model.asked(1)
  e.tasks.say(task, 'A green one')
  await new Promise((goOn) => setTimeout(goOn, 600))
  answer()
  const { messages } = await model.asked(2)
  assert.match(JSON.stringify(messages), /A green one/)
  e.tasks.say(task, 'And a black one')
  last.resolve()
  const next = await model.asked(3)
  assert.match(JSON.stringify(next.messages.at(-1)), /And a black one/)
})

test('work that a turn left going wakes the maker at its end', async (t) => {
  const { e, model, space, add } = await startSpaces(t)
  add('web.bake', () => ({ task: e.tasks.add({ id: 'bread', app: 'web', title: 'Bread' }).id }))
  model.script(calls('web.bake'), { text: 'It bakes.' })
  const input = { space, action: 'set-up', want: 'Name a tea' }
  await ended(e, await e.dispatch('spaces.automation', input, CHAT))
  const bread = e.runs.open().find((run) => run.function === 'web.bake')
  e.runs.end(bread?.id ?? '', 'worked')
  const { messages } = await model.asked(3)
  assert.match(JSON.stringify(messages.at(-1)), /Doing web\.bake/)
})

test('the agent is told of no claimed thing as a source', async (t) => {
  const { automate, e, space, within } = await startSpaces(t)
  const thing = { id: 'chat:c1', app: 'chat', kind: 'chat', title: 'Tea', open: '#/chat/c1' }
  e.things.add({ ...thing, at: 1, spaces: [] })
  const record = within(() => findRecord(space, automate(PROGRAM)))
  within(() => foundations().sources.claim(space, thing.id))
  const { core } = within(spaces)
  assert.deepEqual(
    core.sources.list(space).map(({ kind }) => kind),
    ['thing'],
  )
  assert.deepEqual(within(() => stateOf(record)).sources, [])
})

test('an automation whose clock is looked at while its agent writes stays on', async (t) => {
  const { automate, e, later, model, space, starts, within } = await startSpaces(t, {
    home: scratchHome(),
  })
  const name = automate(PROGRAM)
  const writing = (content: string) => calling('write_file', { path: 'program.js', content })
  const { promise: after, resolve: answer } = Promise.withResolvers<void>()
  model.script(writing('keep(1)'), { after, ...writing(PROGRAM) }, { text: 'It stays as it was.' })
  const input = { space, action: 'change', name, want: 'Try another' }
  const card = await e.dispatch('spaces.automation', input, CHAT)
  await model.asked(2)
  await later()
  answer()
  await ended(e, card)
  await later()
  await later(24 * 3_600_000)
  assert.deepEqual(starts(name), ['done by the clock'])
  assert.equal(within(() => findRecord(space, name)).changes, 0)
})

test('a space that went while the agent was chosen gets no automation', async (t) => {
  const { e, space, within } = await startSpaces(t, { home: scratchHome() })
  const { files } = within(spaces)
  const start = e.models.who.start
  t.mock.method(e.models.who, 'start', async (...asked: Parameters<typeof start>) => {
    files.spaces.del(space)
    return start(...asked)
  })
  const input = { space, action: 'set-up', want: 'Name a tea' }
  await assert.rejects(e.dispatch('spaces.automation', input, CHAT), { status: 404 })
  assert.deepEqual(readdirSync(files.root), [])
})

test('a turn that wrote nothing has failed', async (t) => {
  const { e, model, space } = await startSpaces(t)
  model.otherwise({ text: '' })
  const input = { space, action: 'set-up', want: 'Name a tea' }
  const { state, summary, run } = await ended(e, await e.dispatch('spaces.automation', input, CHAT))
  assert.deepEqual(
    { state, summary, run },
    { state: 'failed', summary: 'Nothing was written.', run: 'failed' },
  )
})

test('a turn ends with its automation, and leaves no folder behind', async (t) => {
  const { e, model, space, within } = await startSpaces(t, { home: scratchHome() })
  const { promise: after, resolve: answer } = Promise.withResolvers<void>()
  model.script({ after, ...calling('write_file', { path: 'program.js', content: PROGRAM }) })
  const input = { space, action: 'set-up', want: 'Name a tea' }
  const card = await e.dispatch('spaces.automation', input, CHAT)
  await model.asked(1)
  // What it writes would go into the folder of the former name.
  const edited = e.dispatch('spaces.edit', { space, name: 'Orchard' }, CHAT)
  await assert.rejects(edited, { line: '“Name a tea” is at work in the folder of “Garden”.' })
  await e.dispatch('spaces.automation', { space, action: 'trash', name: 'name-a-tea' }, CHAT)
  answer()
  const { state, run } = await ended(e, card)
  assert.deepEqual({ state, run }, { state: 'stopped', run: 'stopped' })
  const { files } = within(spaces)
  assert.deepEqual(files.automations.home({ id: '', space, name: 'name-a-tea' }).walk(), [])
})
