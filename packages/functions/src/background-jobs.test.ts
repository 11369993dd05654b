import assert from 'node:assert/strict'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import {
  type BackgroundHooks,
  type Caller,
  type Card,
  type EngineEvent,
  type JobEnd,
  TASK_JOB,
  TessaryError,
  type Wake,
} from '#packages/contracts'
import { accountInHand, inAccount } from './accounts.ts'
import { jobFunctions } from './job-functions.ts'
import { fake, testEngine } from './test-engine.ts'

const lab: Caller = { origin: 'chat', agent: 'lab', session: 'e1' }

test('a call in the background answers at once; its end wakes its agent, without its accounts', async (t) => {
  const { promise, resolve } = Promise.withResolvers<void>()
  const read = fake('mail.read_all', {
    effect: ['reads'],
    async run() {
      await promise
      return {
        summary: 'Read 3 mails.',
        made: [{ id: 't', app: 'a', kind: 'file', title: 'B', open: '#' }],
      }
    },
  })
  const { dispatch, runs, clock } = testEngine(t, [read])
  const wakes: Wake[] = []
  const { jobs } = dispatch
  jobs.onWake('lab', (wake) => {
    assert.equal(accountInHand('mail'), undefined)
    wakes.push(wake)
    return true
  })
  const told: Card[] = []
  const extras = { returned: (card: Card) => told.push(card) }
  const card = await inAccount('mail', 'work', () =>
    dispatch('mail.read_all', { background: true }, lab, extras),
  )
  const job = card.run
  assert.deepEqual(card, {
    state: 'done',
    summary: 'Started in the background: Doing mail.read_all. You are told when it ends.',
    made: [],
    job,
    data: { job, started: clock.now },
    run: job,
  })
  assert.deepEqual([jobs.going({ session: 'e1' }), jobs.going({ chat: 'c1' })], [[job], []])

  clock.now += 12_000
  resolve()
  assert.deepEqual(await jobs.ended(job), { state: 'worked', summary: 'Read 3 mails.' })
  assert.deepEqual([told.length, jobs.going()], [1, []])
  await new Promise(setImmediate)
  assert.deepEqual(wakes[0]?.owner, { agent: 'lab', session: 'e1' })
  assert.equal(
    wakes[0]?.text,
    `Your background job ${job} (mail.read_all) ended.
Done · Doing mail.read_all · 12 s
Read 3 mails.
Made: file "B"
jobs.read { job: "${job}" } gives its whole result. Carry on with what you meant to do with it.`,
  )
  assert.equal(runs.get(job)?.job?.woke, clock.now)
})

/** A line typed into a terminal: the call returns, and the line ends when `end` says so. */
function terminal(hooks: Partial<BackgroundHooks> = {}) {
  const { promise, resolve: end } = Promise.withResolvers<JobEnd>()
  const background: BackgroundHooks = { returns: true, ends: () => promise, ...hooks }
  const fn = fake('lab.send_line', {
    effect: ['runs'],
    background,
    run: () => ({ summary: 'Sent' }),
  })
  return { fn, end }
}

test('a job with hooks ends as they say, and shows the last lines of its output', async (t) => {
  const lines = [...Array(27).keys()].map((n) => `line ${n}`)
  const output = [...lines, 'x'.repeat(450), '', ' ']
  const { fn, end } = terminal({ words: () => 'npm test', lines: () => ['so far'] })
  const { dispatch, runs } = testEngine(t, [fn])
  const { jobs } = dispatch
  const { job = '', summary, data } = await dispatch('lab.send_line', { background: true }, lab)
  assert.equal(summary, 'Sent')
  assert.deepEqual(data, { job, started: runs.get(job)?.started })
  assert.deepEqual(jobs.read(job), {
    job,
    function: 'lab.send_line',
    words: 'npm test',
    state: 'working',
    secs: 0,
    steps: [],
    lines: ['so far'],
  })

  end({
    state: 'failed',
    summary: 'It broke.',
    error: { line: 'It broke.' },
    exit: 1,
    lines: output,
  })
  await jobs.ended(job)
  const lastLines = [
    '… 8 lines before',
    ...lines.slice(8),
    `${'x'.repeat(400)}… [cut: 50 characters more]`,
  ]
  const head = 'Failed · npm test · 0 s · exit 1 · It broke'
  const view = jobs.read(job)
  assert.deepEqual(
    { state: view?.state, lines: view?.lines, ended: view?.ended },
    { state: 'failed', lines: lastLines, ended: head },
  )
  assert.deepEqual(view?.result, { summary: 'Sent' })
  assert.equal(runs.get(job)?.state, 'failed')
  assert.equal(runs.get(job)?.job?.missed, 'No lab was there to take it yet.')

  const texts: string[] = []
  jobs.onWake('lab', (wake) => {
    texts.push(wake.text)
    return false
  })
  await new Promise(setImmediate)
  assert.deepEqual(texts[0]?.split('\n').slice(1, 4), [head, 'Its last lines:', '… 8 lines before'])
  assert.equal(
    runs.get(job)?.job?.missed,
    "lab didn't take it: the chat or session it was for is gone.",
  )
})

test('what a call keeps secret stays out of its job', async (t) => {
  const { fn, end } = terminal({ words: (args) => JSON.stringify(args) })
  fn.secret = () => 'Typing a password'
  const { dispatch, runs } = testEngine(t, [fn])
  const { job = '' } = await dispatch('lab.send_line', { line: 'hunter2', background: true }, lab)
  end({ state: 'worked' })
  await dispatch.jobs.ended(job)
  assert.equal(runs.get(job)?.job?.words, 'Typing a password')
  assert.doesNotMatch(JSON.stringify(runs.get(job)), /hunter2/)
})

test('an end that comes while a stop is on its way is a stop; a stop that failed leaves none', async (t) => {
  for (const fails of [false, true]) {
    const { fn, end } = terminal({
      async stop() {
        if (fails) throw new TessaryError('No terminal.')
        end({ state: 'worked', exit: 0 })
        await new Promise(setImmediate)
      },
    })
    const { dispatch, runs, log } = testEngine(t, [fn])
    const { job = '' } = await dispatch('lab.send_line', { background: true }, lab)
    const stop = dispatch.jobs.stop(job)
    if (fails) {
      await assert.rejects(stop, { line: 'No terminal.' })
      assert.deepEqual(log, [`jobs: ${job}'s stop didn't work: No terminal.`])
      end({ state: 'worked', exit: 0 })
    } else assert.equal(await stop, true)
    await dispatch.jobs.ended(job)
    const state = fails ? 'worked' : 'stopped'
    assert.deepEqual([runs.get(job)?.state, dispatch.jobs.read(job)?.state], [state, state])
    assert.equal(await dispatch.jobs.stop(job), false)
  }
})

test('a caller who hears of the failure itself isn’t woken for it', async (t) => {
  const failing = (name: string, returns: boolean) =>
    fake(name, {
      background: { returns, ends: () => assert.fail('nothing to wait for') },
      run() {
        throw new TessaryError('Broken.', { status: 409 })
      },
    })
  const { dispatch, runs } = testEngine(t, [
    failing('lab.make_a', true),
    failing('lab.make_b', false),
  ])
  const heads: string[] = []
  const woken = Promise.withResolvers<void>()
  dispatch.jobs.onWake('lab', (wake) => {
    heads.push(wake.head)
    woken.resolve()
    return true
  })
  await assert.rejects(dispatch('lab.make_a', {}, lab, { background: true }), { status: 409 })
  await dispatch('lab.make_b', {}, lab, { background: true })
  assert.deepEqual(heads, [], 'nobody is woken before the call has answered')
  await woken.promise
  assert.deepEqual(heads, ['Failed · Doing lab.make_b · 0 s · Broken'])
  assert.deepEqual(
    runs.since(0).map(({ state, job }) => [state, job?.end?.state]),
    [
      ['failed', 'failed'],
      ['failed', 'failed'],
    ],
  )
})

test('the job of a task ends with its run, in the task’s words', async (t) => {
  const { dispatch, runs, tasks } = testEngine(t, [
    fake('code.change', {
      background: TASK_JOB,
      run: (_, ctx) => ({
        task: ctx.tasks.add({ id: 't-1', app: 'code', title: 'A' }).id,
        data: null,
      }),
    }),
  ])
  tasks.onStop('code', () => {
    for (const { id } of runs.open()) runs.end(id, 'worked')
    tasks.update('t-1', { summary: 'Half of it' })
  })
  const { job = '', data } = await dispatch('code.change', { background: true }, lab)
  assert.equal(data, null)
  assert.equal(runs.get(job)?.state, 'working')
  assert.equal(await dispatch.jobs.stop(job), true)
  const end = await dispatch.jobs.ended(job)
  assert.deepEqual(
    { state: end?.state, summary: end?.summary },
    { state: 'stopped', summary: 'Half of it' },
  )
  assert.deepEqual(
    [dispatch.jobs.read(job)?.state, tasks.get('t-1')?.state],
    ['stopped', 'stopped'],
  )
})

test('a run that is under way becomes a job, once', async (t) => {
  const { dispatch, runs } = testEngine(t, [])
  const run = runs.start({
    app: 'studio',
    function: 'studio.image',
    origin: 'chat',
    what: 'Drawing.',
  })
  dispatch.jobs.adopt(run, { chat: 'c1' })
  dispatch.jobs.adopt(run, { chat: 'c2' })
  assert.deepEqual(dispatch.jobs.going({ chat: 'c1' }), [run.id])
  runs.step(run.id, 'Drew a cat', { state: 'done' })
  const ended = dispatch.jobs.ended(run.id)
  runs.end(run.id, 'worked')
  assert.deepEqual(await ended, { state: 'worked', summary: 'Drew a cat' })
  assert.equal(runs.get(run.id)?.job?.woke, undefined)
})

test('a restart ends the jobs that it cut off, and tells nobody', async (t) => {
  const home = mkdtempSync(join(tmpdir(), 'jobs-'))
  t.after(() => rmSync(home, { recursive: true, force: true }))
  const before = testEngine(t, [terminal().fn], { home })
  const { job = '' } = await before.dispatch('lab.send_line', { background: true }, lab)
  before.events.flush()
  before.close()

  const { dispatch, events, runs } = testEngine(t, [], { home })
  const told: EngineEvent[] = []
  events.subscribe((batch) => told.push(...batch.events))
  events.flush()
  assert.deepEqual(told, [])
  const view = dispatch.jobs.read(job)
  assert.deepEqual(
    { state: view?.state, ended: view?.ended },
    { state: 'interrupted', ended: 'Interrupted · Doing lab.send_line · 0 s' },
  )
  assert.match(runs.get(job)?.job?.missed ?? '', /^The Tessary restarted/)

  // Work that can go on has its run opened again, and its job goes on with it.
  const heads: string[] = []
  dispatch.jobs.onWake('lab', (wake) => void heads.push(wake.head))
  runs.reopen(job)
  assert.deepEqual([dispatch.jobs.read(job)?.state, dispatch.jobs.going()], ['working', [job]])
  runs.end(job, 'worked')
  await dispatch.jobs.ended(job)
  await new Promise(setImmediate)
  assert.deepEqual(heads, ['Done · Doing lab.send_line · 0 s'])
  assert.equal(runs.get(job)?.job?.missed, undefined)
})

test('a job ends with its run, and leaves it alone when it is opened again at once', async (t) => {
  const { dispatch, runs } = testEngine(t, [])
  const run = runs.start({ app: 'code', function: 'code.change', origin: 'chat', what: 'Building' })
  dispatch.jobs.adopt(run, { chat: 'c1' })
  const ended = dispatch.jobs.ended(run.id)
  runs.end(run.id, 'worked')
  runs.reopen(run.id)
  assert.equal((await ended)?.state, 'worked')
  assert.deepEqual(
    [runs.get(run.id)?.state, dispatch.jobs.read(run.id)?.state],
    ['working', 'worked'],
  )
})

test('a peek shows the last of very many steps', async (t) => {
  const { fn, end } = terminal()
  const { dispatch, runs } = testEngine(t, [fn])
  const { job = '' } = await dispatch('lab.send_line', { background: true }, lab)
  for (let n = 0; n < 1010; n++) runs.step(job, `step ${n}`, { state: 'done' })
  assert.equal(dispatch.jobs.read(job)?.steps.at(-1), 'step 1009')
  end({ state: 'worked' })
  await dispatch.jobs.ended(job)
})

test('agents peek at a job and stop it by functions', async (t) => {
  const { fn } = terminal({ returns: false, ends: (_args, _card, _ctx, kit) => kit.runEnds() })
  const { dispatch, registry } = testEngine(t, [fn])
  registry.add(...jobFunctions(dispatch.jobs))
  const { job } = await dispatch('lab.send_line', { background: true }, lab)
  const say = async (name: string, of = job) => (await dispatch(name, { job: of }, lab)).summary
  assert.equal(
    await say('jobs.read'),
    'Running · Doing lab.send_line · 0 s · nothing to show until it ends',
  )
  assert.equal(
    await say('jobs.send_stop'),
    'Stop sent to Doing lab.send_line; you are told when it has ended',
  )
  await dispatch.jobs.ended(job ?? '')
  const head = 'Stopped · Doing lab.send_line · 0 s'
  assert.equal(await say('jobs.read'), head)
  assert.equal(await say('jobs.send_stop'), `It had ended already: ${head}`)
  await assert.rejects(say('jobs.read', 'run-none'), {
    line: 'No background job run-none.',
    status: 404,
  })
})
