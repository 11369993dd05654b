import assert from 'node:assert/strict'
import { existsSync, mkdirSync, mkdtempSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { engine, inEngine } from '#packages/engine'
import { library } from '../library/library.ts'
import { studio } from '../state/studio.ts'
import type { LibraryItem } from '../types/item.ts'
import type { JobHandler, JobType, StudioJob } from '../types/job.ts'
import { enqueue } from './enqueue.ts'
import { registerHandler } from './handlers.ts'
import { setMode, setPaused } from './policy.ts'
import { processingState } from './processing-state.ts'
import { boostItems, cancelItemJobs, filesInWork, retryFailed } from './queued.ts'
import { startWorker } from './worker.ts'

/** The queue alone, with the test’s handlers, on a home that outlives its engine. */
function queueOf(t: TestContext, home = mkdtempSync(join(tmpdir(), 'studio-queue-'))) {
  const e = engine({ home, quiet: true })
  t.after(() => {
    e.close()
    rmSync(home, { recursive: true, force: true })
  })
  mkdirSync(e.store.paths.work, { recursive: true })
  writeFileSync(join(e.store.paths.work, 'a.mp4'), 'a')
  return {
    e,
    home,
    start(types: Partial<Record<JobType, JobHandler>>) {
      for (const [type, handler] of Object.entries(types)) {
        registerHandler(type as JobType, handler)
      }
      startWorker()
    },
    run: () =>
      e.runs.start({ app: 'studio', function: 'studio.tool', origin: 'button', what: '' }).id,
  }
}

function video(id: string, more: Partial<LibraryItem> = {}) {
  library().put({ id, kind: 'video', path: 'a.mp4', at: 1, seconds: 10, ...more })
}

function queue(...[type, item, more]: Parameters<typeof enqueue>): string {
  return enqueue(type, item, more)?.id ?? ''
}

function row(id: string): Partial<StudioJob> {
  return studio().jobs.get(id) ?? {}
}

async function until(holds: () => unknown) {
  while (!holds()) await wait(5)
}

/** Work that goes on until the test ends it, noted as it starts. */
function heldWork() {
  const begun: (string | undefined)[] = []
  const ends = new Map<string | undefined, () => void>()
  const handler: JobHandler = ({ job }) => {
    begun.push(job.item)
    return new Promise((end) => ends.set(job.item, end))
  }
  return { begun, handler, end: (item?: string) => ends.get(item)?.() }
}

test('two edits of one video wait for each other, and let other work pass', async (t) => {
  const { e, start } = queueOf(t)
  const work = heldWork()
  await inEngine(e, async () => {
    for (const id of ['it-a', 'it-b']) video(id)
    start({ edit: work.handler, tool: work.handler })
    queue('edit', 'it-a')
    queue('edit', 'it-a')
    queue('tool', 'it-b')
    await until(() => work.begun.length === 2)
    assert.deepEqual(work.begun, ['it-a', 'it-b'])
    work.end('it-a')
    await until(() => work.begun.length === 3)
    assert.equal(work.begun[2], 'it-a')
  })
})

test('loops wait for first reads, but for what is on the screen', async (t) => {
  const { e, start } = queueOf(t)
  const [loops, reads] = [heldWork(), heldWork()]
  await inEngine(e, async () => {
    for (const id of ['it-a', 'it-b', 'it-c']) video(id)
    start({ proxy: loops.handler, thumb: reads.handler })
    const [a, b, c] = [queue('proxy', 'it-a'), queue('proxy', 'it-b'), queue('proxy', 'it-c')]
    assert.equal(queue('proxy', 'it-c'), c)
    queue('thumb', 'it-c')
    await until(() => reads.begun.length === 1)
    assert.deepEqual({ loops: loops.begun, files: filesInWork() }, { loops: [], files: 1 })

    assert.equal(boostItems(['it-b']), 1)
    await until(() => loops.begun.length === 1)
    assert.deepEqual(loops.begun, ['it-b'])
    boostItems(['it-a'])
    boostItems(['it-c'])
    const priorities = [a, b, c].map((id) => row(id).priority)
    assert.deepEqual(priorities, [2, 1, 1])
  })
})

test('a fingerprint waits for its own thumbnail alone, of which it is taken', async (t) => {
  const { e, start } = queueOf(t)
  const [thumbs, hashes] = [heldWork(), heldWork()]
  await inEngine(e, async () => {
    for (const id of ['it-a', 'it-b']) video(id)
    start({ thumb: thumbs.handler, hash: hashes.handler })
    queue('thumb', 'it-a')
    queue('hash', 'it-a')
    queue('hash', 'it-b')
    await until(() => hashes.begun.length === 1)
    assert.deepEqual(hashes.begun, ['it-b'])
    thumbs.end('it-a')
    await until(() => hashes.begun.length === 2)
  })
})

test('duplicates are looked for once, after the last fingerprint', async (t) => {
  const { e, start } = queueOf(t)
  const [hashes, searches] = [heldWork(), heldWork()]
  await inEngine(e, async () => {
    video('it-a')
    start({ hash: hashes.handler, dedupe: searches.handler })
    queue('hash', 'it-a')
    const search = queue('dedupe')
    assert.equal(queue('dedupe'), search)
    await until(() => hashes.begun.length === 1)
    assert.deepEqual(searches.begun, [])
    hashes.end('it-a')
    await until(() => searches.begun.length === 1)
  })
})

test('Stop ends the work and what waits, and neither counts as failed', async (t) => {
  const { e, start, run } = queueOf(t)
  const begun: string[] = []
  await inEngine(e, async () => {
    video('it-a')
    start({
      async tool({ job, signal }) {
        begun.push(job.id)
        await wait(60_000, undefined, { signal })
      },
    })
    const runs = [run(), run()]
    const [working, waiting] = runs.map((id) => queue('tool', 'it-a', { run: id }))
    await until(() => begun.length === 1)
    for (const id of runs) e.runs.stop(id)
    await until(() => row(working ?? '').status !== 'running')
    for (const job of [working, waiting]) {
      const { status, error } = row(job ?? '')
      assert.deepEqual({ status, error }, { status: 'skipped', error: 'it was stopped' })
    }
    assert.deepEqual(begun, [working])
  })
})

test('what a stop of the engine cut off runs again, unless its result is there', async (t) => {
  const first = queueOf(t)
  const work = heldWork()
  const { tool, thumb } = await inEngine(first.e, async () => {
    video('it-a')
    video('it-b')
    first.start({
      thumb: ({ signal }) => wait(60_000, undefined, { signal }),
      tool: (job) => {
        job.setResult('it-b')
        return work.handler(job)
      },
    })
    const ids = { tool: queue('tool', 'it-a'), thumb: queue('thumb', 'it-a') }
    await until(() => row(ids.tool).result && row(ids.thumb).status === 'running')
    return ids
  })
  first.e.close()
  await wait(20)

  const second = queueOf(t, first.home)
  const again = heldWork()
  await inEngine(second.e, async () => {
    assert.equal(row(thumb).status, 'running')
    second.start({ thumb: again.handler, tool: again.handler })
    assert.equal(row(tool).status, 'done')
    await until(() => again.begun.length === 1)
    assert.equal(row(thumb).status, 'running')
    assert.deepEqual((await processingState()).running, { thumb: 1 })
  })
})

test('a failure is told where the work was asked for, and can be tried again', async (t) => {
  const { e, start, run } = queueOf(t)
  const long = 'x'.repeat(2000)
  let fails = true
  await inEngine(e, async () => {
    video('it-a')
    start({
      async tool() {
        if (fails) throw new Error(long)
      },
      async edit() {
        library().patch('it-a', { state: 'trash' })
        throw new Error('no such file')
      },
    })
    const [failing, late] = [run(), run()]
    const job = queue('tool', 'it-a', { run: failing })
    await until(() => row(job).status === 'error')
    assert.equal(row(job).error, long.slice(0, 500))
    assert.deepEqual(e.runs.get(failing)?.error, {
      line: 'A quick tool didn’t work.',
      detail: long,
      fix: 'Ask again.',
    })

    fails = false
    assert.equal(retryFailed(), 1)
    await until(() => row(job).status === 'done')

    const trashed = queue('edit', 'it-a', { run: late })
    await until(() => row(trashed).status === 'skipped')
    assert.equal(e.runs.get(late)?.error?.line, 'Not done: the item is in the Trash.')
  })
})

test('what fails at each start counts as one failure, until it works', async (t) => {
  const { e, start } = queueOf(t)
  let fails = true
  await inEngine(e, async () => {
    for (const id of ['it-a', 'it-b']) video(id)
    start({
      async probe() {
        if (fails) throw new Error('no video stream')
      },
    })
    const readAgain = async (item: string) => {
      const job = queue('probe', item)
      await until(() => row(job).finished)
      return (await processingState()).failed
    }
    assert.deepEqual([await readAgain('it-a'), await readAgain('it-b')], [1, 2])
    assert.equal(await readAgain('it-a'), 2)
    fails = false
    assert.equal(await readAgain('it-a'), 1)
  })
})

test('a job that ends while the disk is full has ended once there is room', async (t) => {
  const { e, start } = queueOf(t)
  await inEngine(e, async () => {
    video('it-a')
    const { jobs } = studio()
    const put = jobs.put
    let isFull = false
    t.mock.method(jobs, 'put', (job: StudioJob) => {
      if (isFull) throw new Error('database or disk is full')
      return put(job)
    })
    let begun = 0
    start({
      async tool({ setResult }) {
        begun++
        isFull = true
        setResult('it-b')
      },
    })
    const job = queue('tool', 'it-a')
    await until(() => isFull)
    await wait(20)
    assert.equal(row(job).status, 'running')
    isFull = false
    await until(() => row(job).status !== 'running')
    assert.deepEqual([row(job).status, row(job).result, begun], ['done', 'it-b', 1])
  })
})

test('what waits isn’t skipped while the disk with its files is unplugged', async (t) => {
  const { e, start } = queueOf(t)
  await inEngine(e, async () => {
    const { work } = studio().dirs
    for (const id of ['it-a', 'it-b']) video(id)
    t.mock.method(e.store, 'needWork', () => {
      if (!existsSync(work)) throw new Error('Your work folder isn’t there.')
    })
    renameSync(work, `${work}-away`)
    start({ async thumb() {}, async tool() {} })
    const [thumb, tool] = [queue('thumb', 'it-a'), queue('tool', 'it-b')]
    await until(() => row(tool).finished)
    assert.deepEqual([row(thumb).status, row(tool).status], ['queued', 'skipped'])
    renameSync(`${work}-away`, work)
    await until(() => row(thumb).status === 'done')
  })
})

test('a pause holds background work alone, and ends at once', async (t) => {
  const { e, start } = queueOf(t)
  const work = heldWork()
  await inEngine(e, async () => {
    for (const id of ['it-a', 'it-b']) video(id)
    setMode('fast')
    setPaused(true)
    start({ thumb: work.handler, proxy: work.handler, tool: work.handler })
    queue('thumb', 'it-a')
    queue('tool', 'it-b')
    await until(() => work.begun.length === 1)
    const { heldBy, lanes } = await processingState()
    assert.deepEqual(
      { heldBy, light: lanes.light },
      { heldBy: 'user', light: { running: 0, limit: 0 } },
    )
    assert.deepEqual(work.begun, ['it-b'])
    setPaused(false)
    await until(() => work.begun.length === 2)
  })
})

test('jobs of an item in the Trash don’t wait, and of those done the last 500 stay', async (t) => {
  const { e, start, run } = queueOf(t)
  await inEngine(e, async () => {
    video('it-a')
    const { jobs } = studio()
    const done = { type: 'thumb', priority: 2, status: 'done', progress: 1, at: 1 } as const
    jobs.batch(() => {
      for (let at = 0; at < 600; at++) jobs.put({ ...done, id: `sj-${at}` })
    })
    start({})
    assert.deepEqual({ stay: jobs.count(), last: jobs.get('sj-99') }, { stay: 500, last: null })

    const waiting = run()
    queue('render', 'it-a', { run: waiting })
    assert.equal(cancelItemJobs('it-a'), 1)
    assert.equal(e.runs.get(waiting)?.state, 'failed')
    assert.deepEqual((await processingState()).queued, {})
  })
})
