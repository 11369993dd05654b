import assert from 'node:assert/strict'
import { test } from 'node:test'
import { z } from 'zod'
import type { Caller } from '#packages/contracts'
import { fake, testEngine } from './test-engine.ts'

const caller: Caller = { origin: 'app', app: 'notes' }
const extension = { id: 'notes', name: 'Notes', isOn: () => true }

test('an extension’s call waits for a yes on a run of its own, whatever speaks for it', async (t) => {
  const read = fake('files.read', {
    tier: 'read',
    effect: ['reads'],
    input: z.looseObject({}),
    story: { doing: () => 'Reading k.txt.', done: () => 'Read' },
  })
  const send = fake('mail.send', { effect: ['sends'], asks: true, estimate: () => 0.5 })
  const { dispatch, asked, asks, runs } = testEngine(t, [read, send], { approved: () => true })

  const reading = dispatch('files.read', { path: 'k.txt', all: true }, caller, { extension })
  const ask = await asked()
  assert.deepEqual(
    { title: ask.title, for: ask.for, facts: ask.facts },
    {
      title: 'Notes: Reading k.txt?',
      for: 'Notes',
      facts: [
        { label: 'Path', value: 'k.txt' },
        { label: 'All', value: 'true' },
      ],
    },
  )
  assert.equal(runs.get(ask.run ?? '')?.state, 'waiting')
  asks.answer(ask.id, 'yes')
  assert.equal((await reading).state, 'done')

  const sending = dispatch('mail.send', { to: 'Bo', text: 'Hi' }, caller, { extension })
  const { id, for: whom, sub, quote, cost, facts } = await asked()
  assert.deepEqual(
    { whom, sub, quote, cost, facts },
    {
      whom: 'Notes',
      sub: 'To Bo, as you.',
      quote: { who: 'You', text: 'Hi' },
      cost: 0.5,
      facts: [{ label: 'To', value: 'Bo' }],
    },
  )
  asks.answer(id, 'no')
  assert.equal((await sending).error?.line, 'Not run: the person said no.')
})

test('an answer that counts from now on is asked for once in each switch-on', async (t) => {
  const read = fake('mail.read', {
    tier: 'read',
    effect: ['reads'],
    says: 'Read a mail: all of it',
  })
  const { dispatch, asked, asks, runs } = testEngine(t, [read])
  const call = (since: number) =>
    dispatch('mail.read', {}, caller, { extension: { ...extension, since } })

  const both = Promise.all([call(1), call(1)])
  const { id, title } = await asked()
  assert.equal(title, 'Notes: Read a mail, from now on?')
  asks.answer(id, 'yes')
  await both
  const count = runs.since(0).length
  assert.equal((await call(1)).state, 'done')
  assert.equal(runs.since(0).length, count, 'then it is a read like any other')

  const next = call(2)
  asks.answer((await asked()).id, 'no')
  assert.equal((await next).state, 'failed')
  await assert.rejects(call(2), { line: 'You said no to mail.read for Notes.', status: 403 })
})

test('what its call asks in words of its own is the extension’s ask too', async (t) => {
  const trash = fake('files.trash', {
    async run(_, ctx) {
      await ctx.ask({ title: 'All of it?', answers: [{ value: 'yes', label: 'Yes', kind: 'go' }] })
    },
  })
  const { dispatch, asked, asks } = testEngine(t, [trash])
  const call = dispatch('files.trash', {}, caller, { extension })
  asks.answer((await asked()).id, 'yes')
  const { id, title, for: whom, extension: by } = await asked()
  assert.deepEqual({ title, whom, by }, { title: 'All of it?', whom: 'Notes', by: 'notes' })
  asks.answer(id, 'yes')
  await call
})

test('nothing is asked before a function that asks for everybody itself', async (t) => {
  const { dispatch, asks } = testEngine(t, [fake('models.make_text', { asks: 'everybody' })])
  assert.equal((await dispatch('models.make_text', {}, caller, { extension })).state, 'done')
  assert.deepEqual(asks.answered(0), [])
})

test('an ask shows where a long path leads, and nothing is sent or deleted unread', async (t) => {
  const agreed: unknown[] = []
  const remove = fake('files.delete', {
    effect: ['deletes'],
    input: z.looseObject({}),
    story: { doing: () => 'x'.repeat(1e6), done: () => 'Deleted' },
    async run(_, ctx) {
      agreed.push(ctx.agreed)
    },
  })
  const send = fake('mail.send', {
    effect: ['sends'],
    input: z.looseObject({}),
    settle: () => ({ to: 'Bo', covers: ['thread'] }),
  })
  const { dispatch, asked, asks } = testEngine(t, [remove, send])
  const path = `notes/${'./'.repeat(1000)}../.ssh/id_ed25519`
  const deleting = dispatch('files.delete', { path, text: 'all' }, caller, { extension })
  const { id, title, facts = [] } = await asked()
  assert.equal(title.length, 300)
  assert.match(String(facts[0]?.value), /^notes.*ssh\/id_ed25519 \(2024 letters\)$/)
  assert.deepEqual(facts[1], { label: 'Text', value: 'all' })
  asks.answer(id, 'yes')
  await deleting
  await dispatch('files.delete', {}, { origin: 'button', user: true })
  assert.deepEqual(agreed, [true, false])

  const write = (text: string) =>
    dispatch('mail.send', { thread: 't1', text }, caller, { extension })
  await assert.rejects(write('x'.repeat(1e6)), /more than you could read/)
  void write('Hi')
  assert.deepEqual((await asked()).facts, [])
})

test('three asks of an extension wait, and no more', async (t) => {
  const { dispatch, asks } = testEngine(t, [fake('files.save')])
  const save = (by = extension) => dispatch('files.save', {}, caller, { extension: by })
  const calls = await Promise.allSettled([
    ...[save(), save(), save()].map((call) => Promise.race([call, 'waits'])),
    save(),
  ])
  assert.deepEqual(
    calls.map(({ status }) => status),
    ['fulfilled', 'fulfilled', 'fulfilled', 'rejected'],
  )
  void save({ ...extension, id: 'lists' })
  await new Promise(setImmediate)
  assert.equal(asks.waiting().length, 4)
  await assert.rejects(save({ ...extension, id: 'maps', isOn: () => false }), {
    line: 'Notes is off.',
  })
})

test('who heard no three times in a row asks nothing for ten minutes', async (t) => {
  const { dispatch, asked, asks, clock } = testEngine(t, [fake('files.save')])
  const save = () => dispatch('files.save', {}, caller, { extension })
  for (const value of ['no', 'no', 'yes', 'no', 'no', 'no']) {
    clock.now += 1000
    const call = save()
    asks.answer((await asked()).id, value)
    await call
  }
  await assert.rejects(save(), { line: 'You said no to Notes 3 times.', status: 403 })
  clock.now += 10 * 60_000
  void save()
  assert.equal((await asked()).extension, 'notes')
})
