import assert from 'node:assert/strict'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import type { EndedRunState, EngineEvent } from '#packages/contracts'
import { events } from '#packages/events'
import { runs } from '#packages/runs'
import { Clock, openStore } from '#packages/store'
import { asks } from './asks.ts'
import { closedAnswer } from './closing.ts'

const question = {
  app: 'inbox',
  title: 'Send it?',
  quote: { who: 'You', text: 'See you at six.' },
  answers: [
    { value: 'send', label: 'Send', kind: 'go' as const },
    { value: 'dont', label: 'Don’t send', kind: 'quiet' as const },
  ],
}
const phone = { id: 'd1', name: 'Ann’s phone' }
const send = { value: 'send', label: 'Send' }
const stopped = { value: 'stopped', label: 'Stopped' }
const ended = { value: 'ended', label: 'The work this was for ended.' }

/** An engine’s asks and runs, at a clock that moves on a second with each look. */
function registry(t: TestContext, home = scratch(t), memory = true) {
  let time = 1_700_000_000_000
  Clock.use({ now: () => (time += 1000) })
  t.after(() => Clock.use(null))
  const store = openStore({ home, memory })
  const bus = events()
  const heard: EngineEvent[] = []
  bus.subscribe((batch) => heard.push(...batch.events))
  const log: string[] = []
  const all = runs(store, bus)
  const open = asks(store, bus, { runs: all, log: (line) => log.push(line) })
  const run = () => all.start({ app: 'inbox', function: 'inbox.send', origin: 'chat', what: '' }).id
  const newEvents = () => {
    bus.flush()
    return heard.splice(0)
  }
  t.after(() => {
    bus.flush()
    if (store.db.data.isOpen) store.close()
  })
  return { asks: open, runs: all, run, store, log, newEvents }
}

function scratch(t: TestContext) {
  const home = mkdtempSync(join(tmpdir(), 'asks-'))
  t.after(() => rmSync(home, { recursive: true, force: true }))
  return home
}

test('the first answer stands; listeners hear it inside, waiters after it', async (t) => {
  const { asks, newEvents } = registry(t)
  const ask = asks.add(question)
  const order: string[] = []
  const waiting = ['first', 'second'].map((name) =>
    asks.wait(ask.id).then((answer) => order.push(`${name} ${answer.value}`)),
  )
  asks.onAnswer(() => {
    order.push('listener')
    throw new Error('broken')
  })
  const answered = asks.answer(ask.id, 'send')
  order.push('returned')
  await Promise.all(waiting)
  assert.deepEqual(order, ['listener', 'returned', 'first send', 'second send'])
  assert.deepEqual(answered, { ...ask, state: 'answered', answer: send })
  assert.deepEqual(newEvents(), [{ kind: 'ask', id: ask.id, app: 'inbox' }, { kind: 'signals' }])

  assert.deepEqual(asks.answer(ask.id, 'dont'), answered)
  assert.deepEqual(await asks.wait(ask.id), send)
  assert.equal(asks.answer('none', 'send'), undefined)
  assert.deepEqual(newEvents(), [])
  assert.deepEqual([asks.waiting(), asks.answered(ask.at)], [[], [answered]])
  assert.deepEqual(asks.answered(ask.at + 1), [])
})

for (const [value, edited, by, answer] of [
  ['send', question.quote.text, undefined, send],
  ['send', '', { device: phone }, { ...send, device: phone }],
  [
    'other',
    'See you at seven.',
    undefined,
    { value: 'other', label: 'other', edited: 'See you at seven.' },
  ],
] as const) {
  test(`answered ${value} with “${edited}”`, (t) => {
    const { asks } = registry(t)
    assert.deepEqual(asks.answer(asks.add(question).id, value, edited, by)?.answer, answer)
  })
}

test('a phone can’t answer what only this computer may', (t) => {
  const { asks } = registry(t)
  const { id } = asks.add({ ...question, onDevice: true })
  assert.throws(() => asks.answer(id, 'send', undefined, { device: phone }), {
    status: 403,
    line: 'Only your computer can answer this: it runs, changes or sends there, so a phone can’t say yes to it.',
    fix: 'Answer it on your computer.',
  })
  assert.equal(asks.get(id)?.state, 'waiting')
  assert.equal(asks.answer(id, 'send')?.state, 'answered')
})

test('an ask raised again with its id', (t) => {
  const { asks, run, newEvents } = registry(t)
  const id = 'ask-same'
  const work = run()
  const first = asks.add({ ...question, id, run: work })
  newEvents()
  assert.deepEqual(asks.add({ ...question, id, title: 'Other' }), first)
  assert.deepEqual(newEvents(), [])
  const answered = asks.answer(id, 'send')
  assert.deepEqual(asks.add({ ...question, id }, { keepAnswer: true }), answered)
  const afresh = asks.add({ ...question, id, run: work })
  assert.deepEqual([afresh.state, 'answer' in afresh], ['waiting', false])
  asks.cancelFor(work)
  assert.equal(asks.add({ ...question, id }, { keepAnswer: true }).state, 'waiting')
})

for (const [state, answer, line] of [
  ['stopped', stopped, 'This question closed: the work it was for was stopped.'],
  ['failed', ended, 'This question closed: the work it was for ended.'],
] as const satisfies [EndedRunState, unknown, string][]) {
  test(`asks close with their work when it ${state}`, async (t) => {
    const { asks, runs, run, newEvents } = registry(t)
    const work = run()
    const other = asks.add({ ...question, run: run() })
    const raised = Array.from({ length: 1100 }, () => asks.add({ ...question, run: work }))
    const last = raised.at(-1)?.id ?? ''
    const waited = asks.wait(last)
    newEvents()
    runs.end(work, state)
    assert.deepEqual(await waited, answer)
    assert.ok(closedAnswer(await waited))
    assert.deepEqual(asks.waiting(), [other])
    assert.deepEqual(newEvents().at(-1), { kind: 'signals' })
    assert.throws(() => asks.answer(last, 'send'), {
      status: 409,
      line,
      fix: 'Start the work again if you still want it.',
    })

    const late = asks.add({ ...question, run: work })
    assert.deepEqual({ state: late.state, answer: late.answer }, { state: 'cancelled', answer })
    assert.deepEqual(await asks.wait(late.id), answer)
    assert.deepEqual(newEvents(), [])
  })
}

test('of two runs that share an ask each ends with itself, and the ask with the last', async (t) => {
  const { asks, runs, run } = registry(t)
  const [first, second] = [run(), run()]
  const share = (id: string) =>
    [first, second].map((work) => asks.wait(asks.add({ ...question, id, run: work }).id, work))
  const [one, two] = share('ask-answered')
  const [three, four] = share('ask-closed')

  runs.stop(first)
  assert.deepEqual({ one: await one, three: await three }, { one: stopped, three: stopped })
  assert.deepEqual(
    asks.waiting().map((ask) => ask.run),
    [second, second],
  )
  asks.answer('ask-answered', 'send')
  assert.deepEqual(await two, send)
  runs.end(second, 'failed')
  assert.deepEqual(await four, ended)
  assert.equal(asks.get('ask-closed')?.state, 'cancelled')
})

test('after a restart only the asks without a run still wait', async (t) => {
  const home = scratch(t)
  const first = registry(t, home, false)
  const lost = first.asks.add({ ...question, run: first.run() })
  const ofRead = first.asks.add({ ...question, run: 'read-mfx2k9qa' })
  const withoutRun = first.asks.add(question)
  first.store.close()

  const { asks, log, newEvents } = registry(t, home, false)
  assert.deepEqual(asks.waiting(), [withoutRun])
  assert.deepEqual(log, ['asks: 2 waiting on work that ended at the last quit, closed'])
  assert.deepEqual(newEvents(), [])
  assert.equal(asks.get(ofRead.id)?.state, 'orphaned')
  assert.equal(asks.get(lost.id)?.state, 'orphaned')
  assert.deepEqual(await asks.wait(lost.id), ended)
  assert.throws(() => asks.answer(lost.id, 'send'), {
    status: 409,
    line: 'This question closed: the Tessary restarted, and the work it was for ended.',
  })
})

test('amber names each app once, the one that waits longest first', (t) => {
  const { asks } = registry(t)
  const from = (app: string, at: number) =>
    asks.add({ ...question, app, at: 1_700_000_000_000 + at })
  from('lab', 3)
  from('inbox', 2)
  from('lab', 1)
  asks.answer(from('code', 0).id, 'send')
  assert.deepEqual(asks.amber(), ['lab', 'inbox'])
})
