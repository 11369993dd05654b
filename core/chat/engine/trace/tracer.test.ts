import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { z } from 'zod'
import { type LoopMessage, record, type SentEvent, type TraceEvent } from '#packages/agent'
import { type Card, defineFunction, type Effect, type Run, TessaryError } from '#packages/contracts'
import { engine } from '#packages/engine'
import type { Work } from '#packages/parts/src/chat/items.ts'
import { Clock } from '#packages/store'
import { type Chats, chats } from '../chats/chats.ts'
import type { BuiltWork } from '../works/types.ts'
import type { ChatTraceEvent } from './tracer.ts'
import { tracer } from './tracer.ts'

/** A chat whose turns are told by hand. `works` are the work cards by task or run. */
function start(t: TestContext) {
  const clock = { now: 1_700_000_000_000 }
  Clock.use({ now: () => clock.now })
  const e = engine({ memory: true, quiet: true, env: {} })
  t.after(() => {
    e.close()
    Clock.use(null)
  })
  const fn = (name: string, effect: Effect[], secret?: () => string) =>
    defineFunction({
      name,
      tier: 'action',
      says: name,
      input: z.object({}),
      effect,
      story: { doing: () => '', done: () => '' },
      ...(secret ? { secret } : {}),
      run: () => undefined,
    })
  e.add(fn('mail.send', ['sends']), fn('code.make', ['makes']))
  e.add(fn('lab.type', ['changes'], () => 'Typing a password'))

  const entries = record(e.store)
  const works: Record<string, Partial<Work>> = {}
  const all: Chats = {
    ...chats(e, entries),
    async work(_, id) {
      if (!works[id]) throw new TessaryError('unreadable')
      return { work: { steps: [], ...works[id] } } as BuiltWork
    },
  }
  const chat = all.create('hello').id
  let turns = tracer(e, all, entries)

  function begin(n: number, more: { woke?: string; pressed?: true } = {}) {
    const { woke, pressed } = more
    const input = pressed ? { pressed: 'mail.send' } : { text: 'hello' }
    const run = e.runs.start({
      app: 'chat',
      function: 'chat.reply',
      origin: 'chat',
      what: '',
      input,
      model: { id: '@box/tiny', name: 'Tiny' },
      provider: 'Box',
    })
    const { started } = run
    const id = `${chat}:${n}`
    all.exchanges.put({ id, chat, n, run: run.id, started, ...(woke ? { woke } : {}) })
    const turn = turns.begin({ chat, n, run: run.id, started, ...(pressed ? { pressed } : {}) })
    const tell = turns.trace(turn)
    return {
      turn,
      run: run.id,
      tell,
      call(call: string, name: string, args = {}) {
        tell({ kind: 'call', id: call, tool: 'call', args: { name, args } })
      },
      back(call: string, more: Partial<Extract<TraceEvent, { kind: 'back' }>> = {}) {
        tell({ kind: 'back', id: call, result: 'state: done', failed: false, ...more })
      },
      end(state: 'worked' | 'failed' | 'stopped' = 'worked') {
        e.runs.end(run.id, state)
        turns.end(turn)
      },
    }
  }

  const child = (parent: string, more: Partial<Run> = {}) =>
    e.runs.start({ app: 'code', function: 'code.make', origin: 'chat', what: '', parent, ...more })

  return {
    e,
    clock,
    entries,
    all,
    chat,
    works,
    begin,
    child,
    get turns() {
      return turns
    },
    /** As after a new start of the engine. */
    restart() {
      turns = tracer(e, all, entries)
    },
    told: (n: number) => kinds(all.exchanges.get(`${chat}:${n}`)?.trace),
  }
}

const kinds = (events: readonly ChatTraceEvent[] = []) =>
  events.map((event) => `${event.kind}${'id' in event ? ` ${event.id}` : ''}`)

const cardOf = (run: string, more: Partial<Card> = {}): Card => ({
  state: 'done',
  summary: 'Done.',
  made: [],
  run,
  ...more,
})

test('a turn’s events are on the disk as they happen, beside what others write', (t) => {
  const { all, chat, clock, turns, begin, told } = start(t)
  const turn = begin(1)
  clock.now += 1500
  turns.replying(turn.turn)
  turns.replying(turn.turn)
  assert.deepEqual(told(1), ['start', 'reply'])

  const row = all.exchanges.get(`${chat}:1`)
  assert.ok(row)
  all.exchanges.put({ ...row, tasks: ['t1'] })
  turns.stop(chat)
  turns.stop(chat)
  clock.now += 500
  turn.end('stopped')
  turns.stop(chat)
  assert.deepEqual(all.exchangeRuns(chat)[0]?.tasks, ['t1'])
  assert.deepEqual(all.exchanges.get(`${chat}:1`)?.trace, [
    { at: 0, kind: 'start' },
    { at: 1.5, kind: 'reply' },
    { at: 1.5, kind: 'stop' },
    { at: 2, kind: 'end', secs: 2, cost: 0 },
  ])
})

test('a chat removed during a turn stays gone', async (t) => {
  const { all, chat, begin } = start(t)
  const turn = begin(1)
  await all.remove(chat)
  turn.tell(sent([{ role: 'user', content: 'hello' }]))
  turn.end()
  assert.deepEqual([all.exchanges.count(), all.sent.count()], [0, 0])
})

test('the pick of a turn costs what its judge was paid', async (t) => {
  const { chat, turns, begin } = start(t)
  const turn = begin(1)
  const scores = [{ fn: 'mail.send', score: 0.9, saw: 'its line', by: 'line' as const }]
  const pick = { whole: ['mail.send'], named: 3, scores, text: 'Functions' }
  turn.tell({ kind: 'pick', ...pick, ms: 1240, cost: 0.03 })
  turn.end()

  const whole = { at: 0, kind: 'pick', whole: ['mail.send'], named: 3, secs: 1.2, cost: 0.03 }
  const pickOf = (events: ChatTraceEvent[] = []) => events.find(({ kind }) => kind === 'pick')
  assert.deepEqual(pickOf((await turns.one(chat, 1))?.events), {
    ...whole,
    scores,
    text: 'Functions',
  })
  assert.deepEqual(pickOf((await turns.list(chat))[0]?.events), {
    ...whole,
    scores: [{ fn: 'mail.send', score: 0.9, by: 'line' }],
  })
})

test('a call leaves a mark of what it sent, and of work that goes on', (t) => {
  const { e, begin, child, told } = start(t)
  const turn = begin(1)
  const going = child(turn.run).id
  const [over, task] = [child(turn.run).id, child(turn.run).id]
  for (const run of [over, task]) e.runs.end(run, 'worked')
  for (const [id, fn, back] of [
    ['sent', 'mail.send', {}],
    ['unsent', 'mail.send', { failed: true }],
    ['own', 'code.make', { card: cardOf(turn.run) }],
    ['over', 'code.make', { card: cardOf(over) }],
    ['going', 'code.make', { card: cardOf(going) }],
    ['task', 'code.make', { card: cardOf(task, { task: 't1' }) }],
  ] as const) {
    turn.call(id, fn)
    turn.back(id, back)
  }
  const marks = told(1).filter((line) => /^(made|hand)/.test(line))
  assert.deepEqual(marks, ['made sent', 'hand going', 'hand task'])
})

test('a call is shown by where it went and the first of what it was given', (t) => {
  const { e, all, chat, begin } = start(t)
  e.known.extensions.push({ id: 'code', name: 'Code' } as (typeof e.known.extensions)[number])
  e.known.logos.mail = { name: 'Mail' } as (typeof e.known.logos)[string]
  const turn = begin(1)
  const callArgs = (name: string, args: unknown) => ({ name, args })
  for (const [tool, args] of [
    [
      'call',
      callArgs('code.make', { count: 2, title: ' ', request: 'A  fox', style: 'ink', x: 'y' }),
    ],
    ['call', callArgs('mail.send', { count: 2, size: 3, more: 4 })],
    ['call', callArgs('gone.away', 'no record')],
    ['call', {}],
    ['look', { space: 'Home', words: 'keys' }],
    ['read_file', { path: 'a.txt' }],
    ['search', { pattern: 'fox' }],
  ] as const) {
    turn.tell({ kind: 'call', id: tool, tool, args })
  }
  const calls = all.exchanges.get(`${chat}:1`)?.trace?.slice(1) ?? []
  assert.deepEqual(
    calls.map((event) => {
      assert.ok(event.kind === 'call')
      return [event.place, event.app, event.fn, event.given]
    }),
    [
      ['code', true, 'code.make', 'A fox, ink'],
      ['mail', undefined, 'mail.send', '2, 3'],
      ['gone', undefined, 'gone.away', ''],
      ['chat', true, 'call', ''],
      ['spaces', true, 'look', 'Home, keys'],
      ['files', undefined, 'read_file', 'a.txt'],
      ['chat', true, 'search', 'fox'],
    ],
  )
})

test('a question is told on the call that asked it', (t) => {
  const { e, clock, begin, child, told } = start(t)
  const turn = begin(1)
  const ask = (run: string) => e.asks.add({ app: 'code', run, title: 'Go on?', answers: [] }).id
  const below = child(child(turn.run, { function: 'lab.a' }).id).id

  ask(below)
  e.events.flush()
  assert.deepEqual(told(1), ['start'], 'no call is open')

  turn.call('made', 'code.make')
  turn.call('sent', 'mail.send')
  const first = ask(below)
  e.events.flush()
  clock.now += 1000
  e.asks.answer(first, 'yes')
  turn.back('made')
  e.asks.answer(ask(below), 'yes')
  assert.deepEqual(told(1), [
    'start',
    'call made',
    'call sent',
    'ask made',
    'answer made',
    'back made',
    'ask sent',
    'answer sent',
  ])
})

test('Logs keeps the failed calls of a model, but no secrets', async (t) => {
  const { e, chat, entries, turns, begin } = start(t)
  const password = { text: 'hunter2' }
  const calls = [{ id: 'c2', name: 'call', args: { name: 'lab.type', args: password } }]
  const failed = cardOf('', { state: 'failed', error: { line: 'No such person.' } })

  const turn = begin(1)
  turn.tell(sent([{ role: 'user', content: 'log in' }]))
  turn.tell({ ...answered, calls })
  turn.call('c1', 'mail.send', { to: 'Ada' })
  turn.back('c1', { result: ' ', failed: true, card: failed })
  turn.call('c2', 'lab.type', password)
  turn.back('c2', { result: 'error: no terminal', failed: true })
  for (const call of calls) {
    entries.add({ kind: 'result', chat, exchange: 1, call, result: 'error: no terminal' })
  }
  turn.tell(
    sent(
      [
        { role: 'user', content: 'log in' },
        { role: 'assistant', content: '', calls },
      ],
      1,
    ),
  )
  turn.end()
  const press = begin(2, { pressed: true })
  press.call('press-2', 'mail.send')
  press.back('press-2', { failed: true })
  press.end('failed')

  const failures = e.runs.callFailures().map(({ fn, input, error, model, got }) => {
    return { fn, input, error, model, got }
  })
  const by = { model: '@box/tiny', got: true }
  assert.deepEqual(failures, [
    { fn: 'lab.type', input: 'Typing a password', error: 'error: no terminal', ...by },
    {
      fn: 'mail.send',
      input: JSON.stringify({ name: 'mail.send', args: { to: 'Ada' } }, null, 2),
      error: 'No such person.',
      ...by,
    },
  ])
  const whole = await turns.one(chat, 1)
  assert.deepEqual(whole?.calls, { c2: { input: 'Typing a password', back: 'error: no terminal' } })
  assert.ok(JSON.stringify(whole?.given).includes('Typing a password'))
  assert.ok(!JSON.stringify(whole).includes('hunter2'))
  assert.ok(!JSON.stringify(await turns.list(chat)).includes('hunter2'))
})

test('what a model was given is kept as what each round adds, whole after a new start', async (t) => {
  const setup = start(t)
  const { all, chat, begin } = setup
  const messages: LoopMessage[] = []
  const ask = (n: number) => {
    messages.push({ role: 'user', content: `question ${n}` })
    const turn = begin(n)
    turn.tell(sent(messages))
    turn.tell({ ...answered, text: `answer ${n}` })
    turn.end()
    messages.push({ role: 'assistant', content: `answer ${n}` })
  }
  ask(1)
  ask(2)
  setup.restart()
  ask(3)
  ask(4)
  const rows = all.sent.find('chat = ?', [chat], 'rowid')
  assert.deepEqual(
    rows.map(({ id, base, keep }) => [id, base, keep]),
    [
      [`${chat}:1:0`, undefined, 0],
      [`${chat}:2:0`, `${chat}:1:0`, 1],
      [`${chat}:3:0`, undefined, 0],
      [`${chat}:4:0`, `${chat}:3:0`, 5],
    ],
  )

  for (const n of [2, 4]) {
    const context = (await setup.turns.one(chat, n))?.given
    assert.equal(context?.company, 'Box')
    const texts = context?.items.flatMap((item) => {
      if (item.kind === 'earlier') return item.messages.map(({ text }) => text)
      return item.kind === 'message' || item.kind === 'answer' ? item.text : []
    })
    const earlier = Array.from({ length: n }, (_, i) => [`question ${i + 1}`, `answer ${i + 1}`])
    assert.deepEqual(texts, earlier.flat())
    assert.deepEqual(context?.items.at(-1), { kind: 'cost', usd: 0.1, rounds: 1 })
  }
})

test('work handed on is read with its turn, and with the turn that it woke', async (t) => {
  const { e, chat, clock, entries, works, turns, begin, child } = start(t)
  const turn = begin(1)
  entries.add({ kind: 'user', chat, exchange: 1, text: 'with a file', shown: 'Build it' })
  const run = child(turn.run, { what: 'Building', plan: true }).id
  const session = 'code-1'
  const card = cardOf(run, { open: '#/code', data: { session } })
  const args = { name: 'code.make', args: { request: 'Build a shop', project: 'shop' } }
  const call = { id: 'c1', name: 'call', args }
  turn.call('c1', 'code.make', args.args)
  turn.back('c1', { card })
  entries.add({ kind: 'result', chat, exchange: 1, call, result: 'state: done', card })
  turn.end()

  entries.sessions.open(session, { app: 'code', kind: 'code' })
  const shell = { id: '1:s', name: 'shell', args: {} }
  entries.sessions.add({ kind: 'call', session, call: shell, text: 'npm test' })
  const bad = { ...shell, args: { exit: 1 } }
  entries.sessions.add({ kind: 'result', session, call: bad, text: 'failed', result: '2 failed' })
  clock.now += 2000
  e.runs.step(run, 'Ran a command', { call: '1:s', state: 'done', detail: 'npm' })
  e.runs.step(run, 'Thinking')

  const list = async () => (await turns.list(chat)).map(({ handed }) => handed)
  const [[working] = []] = await list()
  assert.deepEqual(
    { state: working?.state, secs: working?.secs, title: working?.title },
    { state: 'working', secs: undefined, title: 'Building' },
  )

  clock.now += 1000
  e.runs.made(run, { id: 'shop', app: 'code', kind: 'page', title: 'Shop', open: '#/shop' })
  e.runs.end(run, 'worked')
  const lines = [{ kind: 'said', text: ' Built. ' }]
  const steps = [{ text: 'Ran the tests', state: 'done' as const }]
  works[run] = {
    title: 'Shop',
    state: 'done',
    steps,
    result: 'Ready',
    stage: { app: 'code', said: lines },
  }
  const woken = begin(2, { woke: run })
  entries.add({ kind: 'wake', chat, exchange: 2, text: 'It ended', shown: 'Done' })
  woken.end()

  const whole = await turns.one(chat, 1)
  assert.equal(whole?.asked, 'Build it')
  assert.deepEqual(whole?.handed, [
    {
      id: 'c1',
      run,
      app: 'code',
      title: 'Shop',
      brief: 'Build a shop',
      fn: 'code.make · shop',
      state: 'done',
      steps: [
        {
          id: e.runs.stepsOf(run)[0]?.id,
          text: 'Ran the tests',
          at: 2,
          detail: 'npm',
          tool: 'shell',
          given: 'npm test',
          back: '2 failed',
          exit: 1,
          failed: true,
        },
      ],
      result: 'Ready',
      answer: 'Built.',
      secs: 3,
      plan: true,
      open: '#/code',
      back: 2,
    },
  ])
  assert.deepEqual(kinds(whole?.events), [
    'start',
    'call c1',
    'back c1',
    'hand c1',
    'end',
    'branch',
    'joined',
    'made shop',
  ])
  const second = await turns.one(chat, 2)
  assert.deepEqual(
    { woke: second?.woke, from: second?.from },
    { woke: { text: 'Done', app: 'code' }, from: 1 },
  )
})

test('a turn from before there were traces is read off its run', async (t) => {
  const { e, all, chat, clock, turns } = start(t)
  const run = e.runs.start({ app: 'chat', function: 'chat.reply', origin: 'chat', what: '' })
  all.exchanges.put({ id: `${chat}:1`, chat, n: 1, run: run.id, started: run.started })
  const mail = e.runs.step(run.id, 'Sending', { app: 'mail', logo: 'mail', secs: 2 })
  e.runs.updateStep(mail.id, { state: 'failed', detail: 'No  network' })
  const open = e.runs.step(run.id, 'Drawing', { app: 'design' })
  clock.now += 5000
  e.runs.end(run.id, 'stopped')

  const [turn] = await turns.list(chat)
  const [id, other] = [mail.id, open.id]
  assert.deepEqual(turn?.events, [
    { at: 0, kind: 'start' },
    { at: 0, kind: 'call', id, place: 'mail', fn: 'Sending', given: '' },
    { at: 0, kind: 'call', id: other, place: 'design', app: true, fn: 'Drawing', given: '' },
    { at: 2, kind: 'back', id, back: 'No network', failed: true },
    { at: 5, kind: 'stop' },
    { at: 5, kind: 'end', secs: 5, cost: 0 },
  ])
  assert.deepEqual([await turns.list('c-none'), await turns.one(chat, 2)], [[], undefined])
})

const answered = {
  kind: 'round',
  model: '@box/tiny',
  text: 'Hi.',
  calls: [],
  tokens: { in: 10, out: 2 },
  cost: 0.1,
  ms: 900,
} satisfies TraceEvent

function sent(messages: LoopMessage[], round = 0): SentEvent {
  const system = { role: 'system' as const, content: 'Be kind.' }
  return { kind: 'sent', round, model: '@box/tiny', messages: [system, ...messages], tools: [] }
}
