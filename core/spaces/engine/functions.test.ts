import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Ask, Caller } from '#packages/contracts'
import { startSpaces } from './automations/test-automations.ts'
import { threadOpen } from './places.ts'
import { claim } from './records/claims.ts'
import { make, row } from './records/spaces.ts'
import { checkRun } from './runs/by-hand.ts'
import { foundations } from './sources/foundations.ts'
import { testSpaces } from './test-spaces.ts'

const AGENT: Caller = { origin: 'chat', agent: 'chat' }
const PRESS: Caller = { origin: 'button', user: true }

interface Work {
  now?: string
  check?: object
  trial?: { state: string; told: string[]; kept: string[] }
  automation: { uses: object[] }
}

type App = Awaited<ReturnType<typeof testSpaces>>

/** The question that Spaces puts next. */
async function asked({ e }: App): Promise<Ask> {
  for (let tries = 0; tries < 1_000; tries++) {
    const [ask] = e.asks.waiting()
    if (ask) return ask
    await new Promise(setImmediate)
  }
  return assert.fail('nothing was asked')
}

/** Garden with two pictures and a message, one of the pictures in another space too. */
async function filled(t: Parameters<typeof testSpaces>[0]) {
  const app = await testSpaces(t)
  const { e, here, garden, add } = app
  const marked: unknown[] = []
  add('inbox.mark', ({ item }) => void marked.push(item))
  const thing = (id: string, owner = 'studio') =>
    e.things.add({ id, app: owner, kind: 'image', title: id, open: `#/${id}` })
  thing('rose')
  thing('tulip')
  thing('letter', 'inbox')
  here(() => {
    claim(garden.id, ['rose', 'tulip', 'letter'])
    claim(make('Shop').id, ['tulip'])
  })
  const remaining = () => ['rose', 'tulip', 'letter'].filter((id) => e.things.get(id))
  return { ...app, app, marked, left: remaining, thing }
}

for (const [answer, left, summary] of [
  [
    'yes',
    ['tulip'],
    'Deleted “Garden” and 1 thing and 1 message out of your Inbox; kept 1: another space has it too',
  ],
  [
    'space',
    ['rose', 'tulip', 'letter'],
    'Deleted “Garden”. Everything it had is still in its workspaces.',
  ],
  ['no', ['rose', 'tulip', 'letter'], 'Left as it is: you said no.'],
  ['stop', ['rose', 'tulip', 'letter'], 'Left as it is: you said no.'],
] as const) {
  test(`an agent that deletes a space with its things asks first: ${answer}`, async (t) => {
    const { app, e, here, garden, left: things } = await filled(t)
    const call = e.dispatch('spaces.delete', { space: 'garden', alsoContent: true }, AGENT)
    const ask = await asked(app)
    assert.equal(
      ask.sub,
      '1 thing is deleted from its app for good; 1 message leaves your Inbox and stays where it was sent. 1 thing another space has too is kept.',
    )
    if (answer === 'stop') e.runs.stop(ask.run ?? '')
    else e.asks.answer(ask.id, answer)
    const card = await call
    assert.deepEqual(
      { summary: card.summary, left: things(), there: here(() => Boolean(row(garden.id))) },
      { summary, left, there: answer === 'no' || answer === 'stop' },
    )
  })
}

test('a yes to deleting things counts for those that were named alone', async (t) => {
  const { app, e, here, garden, thing, left } = await filled(t)
  const call = e.dispatch('spaces.delete', { space: 'garden', alsoContent: true }, AGENT)
  const first = await asked(app)
  thing('late')
  here(() => claim(garden.id, ['late']))
  e.asks.answer(first.id, 'yes')
  const second = await asked(app)
  assert.equal(second.answers[0]?.label, 'Delete space and 3 things')
  e.asks.answer(second.id, 'no')
  await call
  assert.equal(left().length, 3)
})

test('a yes doesn’t reach a new space of the same name', async (t) => {
  const { app, e, here, garden, left } = await filled(t)
  const call = e.dispatch('spaces.delete', { space: 'garden', alsoContent: true }, AGENT)
  const ask = await asked(app)
  await e.dispatch('spaces.delete', { space: garden.id }, PRESS)
  const second = here(() => make('Garden'))
  here(() => claim(second.id, ['rose']))
  e.asks.answer(ask.id, 'yes')
  await assert.rejects(call, { line: 'There’s no space called “Garden”.', status: 404 })
  assert.deepEqual([here(() => row(second.id))?.name, left().length], ['Garden', 3])
})

test('what is added to a space is named as calls name it, and what is no thing is told', async (t) => {
  const { e, garden } = await testSpaces(t)
  e.things.add({ id: 'inbox:m-1', app: 'inbox', kind: 'message', title: 'Hi', open: '#/inbox' })
  const add = (...things: string[]) =>
    e.dispatch('spaces.claim', { space: garden.id, things }, AGENT)
  assert.equal((await add('m-1', 'm-2')).summary, 'Added “Hi” (in no app: m-2) to Garden')
  await assert.rejects(add('m-2'), { detail: 'In no app: m-2' })
})

const ADD = { space: 'Garden', action: 'add' }
const general = { kind: 'slack.channel', address: 'general' }
const odd = { kind: 'slack.thread', address: 'https://example.com/x' }
const ODD = 'That isn’t a Slack thread. Write it as The message’s link.'

for (const [what, sources, said] of [
  ['one', [general], 'Added “#general” to Garden'],
  ['one kind', [general, { ...general, address: 'tea' }], 'Added 2 Slack channels to Garden'],
  ['one of two', [general, odd], 'Added “#general” to Garden; 1 didn’t go in'],
  ['none of one', [odd], ODD],
  ['nothing', [], 'Say what to add: a link, a folder, a channel.'],
  [
    'one that waits',
    [{ kind: 'github.issue', address: '', title: 'An issue', wait: true }],
    'An issue waits in Garden until GitHub is connected',
  ],
] as const) {
  test(`sources are added: ${what}`, async (t) => {
    const { e } = await testSpaces(t)
    const call = e.dispatch('spaces.source', { ...ADD, sources }, PRESS)
    const words = await call.then(
      ({ summary }) => summary,
      ({ line }) => line,
    )
    assert.equal(words, said)
  })
}

test('what waited is filled with its own kind, and by an agent with no link to this network', async (t) => {
  const { e, here, garden } = await testSpaces(t)
  const wait = (kind: string) =>
    here(() => foundations().sources.add(garden.id, { kind, address: '' })).id
  const fill = (source: string, address: string, caller: Caller) =>
    e.dispatch('spaces.source', { space: garden.id, action: 'fill', source, address }, caller)

  const issue = wait('github.issue')
  await assert.rejects(fill(issue, 'https://acme.slack.com/archives/C1', PRESS))
  const link = wait('web.link')
  await assert.rejects(fill(link, 'http://127.0.0.1:1/admin', AGENT), { status: 400 })
  assert.equal((await fill(link, 'http://127.0.0.1:1/admin', PRESS)).state, 'done')
  await assert.rejects(fill(link, 'https://example.com', PRESS), /isn’t waiting for anything/)
})

test('a Work card tells how an automation stands, by the task that works on it', async (t) => {
  const { e, automate, within, space, later } = await startSpaces(t)
  const name = automate("notify('Tea')\nkeep('Tea', { title: 'Prices' })", { approved: false })
  await within(() => checkRun(space, name))
  await later(1)
  const open = threadOpen(space, name)
  const task = e.tasks.add({ id: 'task-1', app: 'spaces', title: 'Tea', open, now: 'Trying it' })
  const work = async (input: object) => {
    const { summary, data } = await e.dispatch('spaces.work', input, AGENT)
    return { summary, ...(data as Work) }
  }

  const since = await work({ task: task.id })
  assert.deepEqual(
    { now: since.now, check: since.check, trial: since.trial },
    { now: 'Trying it', check: undefined, trial: undefined },
  )
  const { summary, automation, trial } = await work({ space: 'Garden', automation: name })
  assert.match(summary, /, New: never approved$/)
  assert.deepEqual(automation.uses, [{ title: 'The program', language: 'JS', lines: 2 }])
  assert.deepEqual(
    { state: trial?.state, told: trial?.told, kept: trial?.kept },
    { state: 'done', told: ['Tea'], kept: ['Prices'] },
  )
  await assert.rejects(work({}), { line: 'Spaces has no automation work like that.' })
})
