import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { type Run, type ThreadKind, TURNS_MOST } from '#packages/contracts'
import type { NewRun } from '#packages/runs'
import { defineStorage } from '#packages/store'
import { threadFile } from '../phones/files.ts'
import { testHome } from '../test-home.ts'
import type { ThreadList, ThreadTurn, ThreadView, TodayView } from '../types/threads.ts'
import { lookAt } from './look.ts'
import { threadsTouched } from './touched.ts'

const PHONE = { origin: 'device', device: { id: 'p1', name: 'Ada’s phone' } } as const
const NOW = 1_800_000_000_000

/** A home with sessions, runs and asks as its apps leave them, minutes before now. */
async function started(t: TestContext) {
  const home = await testHome(t)
  const { e, n } = home
  n.sw.now = () => NOW
  const ago = (minutes: number) => NOW - minutes * 60_000
  return {
    ...home,
    ago,
    open(
      id: string,
      kind: ThreadKind,
      title?: string,
      more: { app?: string; parent?: string } = {},
    ) {
      e.sessions.open(id, { app: kind, kind, title, ...more })
    },
    run(fields: Partial<Run>) {
      const run = { app: 'chat', function: 'chat.turn', origin: 'chat', what: 'Working on it' }
      return e.runs.start({ ...run, ...fields } as NewRun)
    },
    ask(id: string, title: string, fields: object = {}) {
      const answers = [{ value: 'yes', label: 'Yes', kind: 'go' as const }]
      return e.asks.add({ id, app: 'chat', title, answers, ...fields })
    },
    today: async () => (await home.ask<TodayView>('GET /tessary/today')).body,
    list: async (query = '') => (await home.ask<ThreadList>(`GET /tessary/threads${query}`)).body,
    view: async (id: string, query = '') =>
      (await home.ask<ThreadView>(`GET /tessary/threads/${id}${query}`)).body,
  }
}
const thing = (session: string, app = 'code') => {
  return { id: `${app}:${session}`, app, kind: 'change', title: 'Cart', open: '#/code' }
}

test('a phone lists threads with how each stands', async (t) => {
  const { e, open, run, ask, ago, list } = await started(t)
  const say = (session: string, text: string, minutes: number) =>
    e.sessions.add({ kind: 'user', session, text, at: ago(minutes) })

  open('idle', 'chat', 'Nothing yet')
  open('asked', 'chat', 'Asked')
  const asking = run({ chat: 'asked', state: 'waiting' })
  ask('a1', '**May** I?', { run: asking.id })
  open('going', 'code', 'Cart')
  const going = run({ app: 'code', made: [thing('going')], started: ago(5) })
  e.runs.step(going.id, 'Running the tests')
  open('broken', 'code', 'Shop')
  run({ app: 'code', made: [thing('broken')], state: 'failed', error: { line: 'It broke.' } })
  open('quiet', 'design')
  say('quiet', '# A poster for the summer party', 1)
  open('rested', 'design', 'Rested')
  say('rested', 'A logo', 3)
  e.sessions.add({ kind: 'assistant', session: 'rested', text: 'There it is.', at: ago(2) })

  const { threads, counts } = await list()
  const standing = threads.map(({ id, title, state, line }) => [id, `${title} ${state}: ${line}`])
  assert.deepEqual(Object.fromEntries(standing), {
    idle: 'Nothing yet idle: ',
    asked: 'Asked waiting: May I?',
    going: 'Cart working: Running the tests',
    broken: 'Shop failed: It broke.',
    quiet: 'A poster for the summer party working: Working',
    rested: 'Rested done: There it is.',
  })
  assert.deepEqual(counts, { all: 6, waiting: 1, working: 2 })
  const says = threads.filter(({ canSay }) => canSay).map(({ id }) => id)
  assert.deepEqual(says.sort(), ['asked', 'broken', 'going', 'idle'])
  const some = async (query: string) => (await list(query)).threads.map(({ id }) => id).sort()
  assert.deepEqual(await some('?kind=code&state=working'), ['going'])
  assert.deepEqual(await some('?kind=nonsense&state=waiting'), ['asked'])
})

test('a chat beside a tab of the Lab is there to be read', async (t) => {
  const { e, open, view } = await started(t)
  open('lab-tool:python', 'lab', 'Python')
  e.sessions.add({ kind: 'user', session: 'lab-tool:python', text: 'What is x?' })
  const { thread, turns } = await view('lab-tool:python')
  assert.equal(thread.canSay, false)
  assert.match(JSON.stringify(turns), /What is x/)
})

test('what was deleted in its app is no thread, until it is brought back', async (t) => {
  const { n, e, open, list, view } = await started(t)
  e.store.open(defineStorage({ id: 'code', kind: 'extension', things: () => [] }))
  open('s1', 'code', 'Cart')
  open('auto', 'automation', 'Report', { app: 'inbox' })
  const entry = e.sessions.add({ kind: 'user', session: 's1', text: 'Hi', files: ['/nowhere'] })
  const ids = async () => (await list()).threads.map(({ id }) => id).sort()
  e.things.add({ ...thing('s1'), at: NOW })
  assert.deepEqual(await ids(), ['auto', 's1'])

  await e.things.remove('code:s1')
  e.sessions.update('auto', { gone: true })
  const { line } = (await view('s1')) as { line?: string }
  assert.deepEqual([await ids(), line], [[], 'There is no such thread.'])
  await assert.rejects(threadFile(n, `${entry.id}.0`), /no such file in a thread/)

  e.things.add({ ...thing('s1'), at: NOW })
  assert.deepEqual(await ids(), ['s1'])
})

test('a chat waits with the session that it started, and shows what that asks', async (t) => {
  const { e, open, run, ask, ago, list, view, today } = await started(t)
  open('c1', 'chat', 'Plan')
  open('s1', 'code', 'Cart')
  e.sessions.add({ kind: 'user', session: 'c1', text: 'Mend it', at: ago(3) })
  const chat = run({ chat: 'c1', started: ago(3) })
  const code = run({ app: 'code', parent: chat.id, chat: 'c1', made: [thing('s1')] })
  ask('q1', 'Red or blue?', { run: code.id, at: ago(1) })

  const { threads, counts } = await list()
  const { macs } = await today()
  assert.deepEqual(
    { lines: threads.map(({ line }) => line), waiting: counts.waiting, today: macs[0]?.waiting },
    { lines: ['Red or blue?', 'Red or blue?'], waiting: 2, today: 2 },
  )
  assert.ok((await view('c1')).turns.some((turn) => 'ask' in turn && turn.ask.id === 'q1'))
})

test('what a crash cut off shows as ended: its question, its steps and its line', async (t) => {
  const { e, open, run, ask, ago, list, view } = await started(t)
  open('s1', 'code', 'Cart')
  const work = run({ app: 'code', made: [thing('s1')], started: ago(3) })
  ask('q1', 'Red or blue?', { run: work.id, at: ago(1) })
  const add = (entry: object) =>
    e.sessions.add({ session: 's1', exchange: 1, at: ago(2), ...entry } as never)
  add({ kind: 'user', text: 'Paint it' })
  add({ kind: 'call', text: 'paint', call: { id: '1', name: 'Bash', args: {} } })
  add({ kind: 'note', text: 'Red or blue?', call: { id: 'q1', name: 'ask', args: {} } })
  e.asks.cancelFor(work.id, { orphaned: true })
  e.runs.interrupt(work.id)

  const { turns } = await view('s1')
  const questions = turns.flatMap((turn) => ('ask' in turn ? [turn.ask] : []))
  const steps = turns.flatMap((turn) => ('steps' in turn ? turn.steps : []))
  assert.deepEqual(
    {
      questions: questions.map(({ options, answered }) => [options, answered?.choice]),
      steps: steps.map(({ state }) => state),
      line: (await list()).threads[0]?.line,
    },
    {
      questions: [[[], 'The work this was for ended.']],
      steps: ['failed'],
      line: 'Stopped',
    },
  )
})

test('a run belongs to the thread that it or a run above it made', async (t) => {
  const { e, n, open, run, ask } = await started(t)
  open('c1', 'chat')
  open('s1', 'code')
  const chat = run({ chat: 'c1' })
  const code = run({ app: 'code', parent: chat.id, chat: 'c1', made: [thing('s1')] })
  const deep = (levels: number, from: Run): Run =>
    levels === 0 ? from : deep(levels - 1, run({ parent: from.id }))
  const threadOf = (one: Run) => lookAt(n).threadOfRun(one)
  assert.deepEqual([chat, code, deep(3, code), deep(12, code)].map(threadOf), [
    'c1',
    's1',
    's1',
    undefined,
  ])
  assert.equal(lookAt(n).mainRun(e.sessions.get('s1') as never)?.id, code.id)

  const later = run({ app: 'code', started: NOW * 2 })
  e.runs.made(later.id, thing('s1'))
  e.runs.end(later.id, 'worked')
  assert.equal(lookAt(n).mainRun(e.sessions.get('s1') as never)?.id, later.id)

  // An ask without a run is found by the note that its app made of it.
  const loose = ask('loose', 'Which colour?')
  assert.equal(lookAt(n).threadOfAsk(loose), undefined)
  const call = { id: 'loose', name: 'ask', args: {} }
  e.sessions.add({ kind: 'note', session: 's1', text: 'Which colour?', call })
  const events = [
    { kind: 'step', run: code.id, app: 'code' },
    { kind: 'ask', id: 'loose', app: 'code' },
    { kind: 'run', id: code.id, app: 'code', chat: 'c1' },
    { kind: 'app', app: 'code', what: 'sessions', id: 's1' },
    { kind: 'app', app: 'tessary', what: 'thread', id: 'c1' },
    { kind: 'ask', id: 'gone', app: 'code' },
  ] as const
  assert.deepEqual(threadsTouched(n, events), ['s1', 'c1'])
})

/** A turn in a line, without its times. */
function told(turn: ThreadTurn): string {
  if ('steps' in turn) {
    const steps = turn.steps.map(({ text, state, detail }) => {
      return `${state} ${text}${detail ? ` (${detail})` : ''}`
    })
    return `${turn.fold}: ${steps.join(', ')}`
  }
  if ('change' in turn) return `${turn.change.line} +${turn.change.plus} -${turn.change.minus}`
  if ('end' in turn) return `${turn.end.words} ${turn.end.took} ${turn.end.cost}`
  if ('ask' in turn)
    return `${turn.ask.text} ${turn.ask.answered?.by}: ${turn.ask.answered?.choice}`
  if ('card' in turn) return `${turn.card.line} ${turn.card.made}`
  if ('picture' in turn) return `picture ${turn.picture.ref} ${turn.picture.alt}`
  if ('file' in turn) return `file ${turn.file.ref} ${turn.file.name} ${turn.file.size}`
  return 'text' in turn ? `${turn.by}: ${turn.text}` : turn.id
}

test('a coding session shows its steps folded, its changes, questions and ends', async (t) => {
  const { e, n, open, run, ask, ago, view } = await started(t)
  n.sw.name = () => 'Studio'
  open('s1', 'code', 'Cart')
  run({ app: 'code', made: [thing('s1')], state: 'stopped', started: ago(9) })
  const at = ago(8)
  const call = (id: string, name: string, args: Record<string, unknown> = {}) => ({
    id,
    name,
    args,
  })
  const add = (exchange: number, ms: number, entry: object) =>
    e.sessions.add({ session: 's1', exchange, at: at + ms, ...entry } as never)
  ask('q1', 'Which colour?')
  e.asks.answer('q1', 'yes', undefined, { device: PHONE.device })

  add(1, 0, {
    kind: 'user',
    text: 'Mend the cart',
    images: ['/a/b.png'],
    files: ['/nowhere/c.txt'],
  })
  add(1, 1, { kind: 'call', text: 'cart.ts', call: call('1', 'Read') })
  add(1, 2, { kind: 'result', text: 'done', call: call('1', 'Read') })
  add(1, 3, { kind: 'call', text: 'cart.ts', call: call('2', 'Edit') })
  const diff = [{ path: 'cart.ts', added: 3, removed: 1 }]
  add(1, 4, { kind: 'result', text: 'done', call: call('2', 'Edit', { diff }) })
  add(1, 5, { kind: 'call', text: 'make test', call: call('3', 'Bash') })
  add(1, 3000, { kind: 'result', text: 'failed', call: call('3', 'Bash'), result: '\nNo rule' })
  add(1, 3001, { kind: 'note', text: 'Which colour?', call: call('q1', 'ask') })
  add(1, 3002, { kind: 'note', text: 'Yes', call: call('q1', 'ask'), result: 'yes' })
  add(1, 4000, { kind: 'assistant', text: 'Mended.' })
  add(1, 4000, { kind: 'result', text: 'done', call: call('0', 'Read') })
  add(2, 5000, { kind: 'user', text: 'And the shop', from: { device: 'p1', name: 'A phone' } })
  add(2, 5001, { kind: 'note', text: 'Stopped.', result: 'stopped' })

  const { turns, earlier, thread } = await view('s1')
  assert.deepEqual(turns.map(told), [
    'you: Mend the cart',
    `picture ${turns[0]?.id}.0 b.png`,
    `file ${turns[0]?.id}.1 c.txt null`,
    'Read 1 file · Changed 1 · Ran a command · 3 s: done Read cart.ts, done Edit cart.ts, failed Bash make test (No rule)',
    'A change to 1 file +3 -1',
    'Which colour? Ada’s phone: Yes',
    'mac: Mended.',
    'Worked 4 s null',
    'you: And the shop',
    'Stopped 1 ms null',
  ])
  assert.deepEqual({ earlier, state: thread.state }, { earlier: 0, state: 'done' })

  const later = await view('s1', `?since=${at + 4000}`)
  assert.deepEqual(
    later.turns.map(told),
    turns.slice(6).map(told),
    'what changed since, and all of the last exchange',
  )
  const missing = await view('s2')
  assert.equal((missing as { line?: string }).line, 'There is no such thread.')
})

test('a chat’s steps are its runs’ own, and its questions stand where they were asked', async (t) => {
  const { e, open, run, ask, ago, view } = await started(t)
  open('c1', 'chat', 'Plan')
  e.sessions.rows.put({ ...(e.sessions.get('c1') as never as object), started: ago(20) } as never)
  const first = run({ chat: 'c1', started: ago(10), cost: 0.5 })
  const step = (one: Run, text: string, at: number) =>
    e.runs.step(one.id, text, { at, state: 'done' })
  const add = (exchange: number, at: number, entry: object) =>
    e.sessions.add({ session: 'c1', exchange, at, ...entry } as never)
  const call = { id: '1', name: 'call', args: { name: 'studio.image' } }
  const card = { state: 'done', summary: 'Made a picture', made: [thing('i1', 'studio')], run: 'r' }

  add(1, ago(10), { kind: 'user', text: 'Draw a cat' })
  step(first, 'Drawing a cat', ago(9) + 1)
  add(1, ago(9), { kind: 'call', call })
  add(1, ago(9), { kind: 'result', call, card })
  add(1, ago(8), { kind: 'assistant', text: 'There.' })
  ask('q1', 'Send it?', { run: first.id, at: ago(9) + 10 })
  e.asks.answer('q1', 'yes')
  e.runs.end(first.id, 'worked', { ended: ago(8) })

  const second = run({ chat: 'c1', started: ago(2) })
  add(2, ago(2), { kind: 'user', text: 'Another' })
  step(second, 'Thinking', ago(1))

  const { turns, thread } = await view('c1')
  assert.deepEqual(turns.map(told), [
    'you: Draw a cat',
    'Drawing a cat: done Drawing a cat',
    'Made a picture Cart',
    `Send it? ${turns[3] && 'ask' in turns[3] ? turns[3].ask.answered?.by : ''}: Yes`,
    'mac: There.',
    'Worked 2 min $0.50',
    'you: Another',
    'Thinking · 1 min: done Thinking',
  ])
  assert.equal(thread.state, 'working')
})

test('a long thread is sent from its end', async (t) => {
  const { e, open, view } = await started(t)
  open('d1', 'design')
  for (let words = 0; words < TURNS_MOST + 50; words++) {
    e.sessions.add({ kind: 'user', session: 'd1', text: `${words}`, exchange: 1 })
  }
  const { turns, earlier } = await view('d1')
  const words = turns.map(told)
  const [first, last] = [words[0], words.at(-1)]
  const sent = { turns: TURNS_MOST, earlier: 50, first: 'you: 50', last: 'you: 249' }
  assert.deepEqual({ turns: turns.length, earlier, first, last }, sent)
})
