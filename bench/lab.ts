import { execFileSync, spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { once } from 'node:events'
import {
  appendFileSync,
  createWriteStream,
  mkdirSync,
  mkdtempSync,
  realpathSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { z } from 'zod'
import { runnerFor } from '#packages/agent'
import { defineFunction } from '#packages/contracts'
import { engine, inEngine, load, mount } from '#packages/engine'
import type { ChatAnswer } from '#packages/llm'
import { memoryKeychain } from '#packages/models'
import { find, toolRun } from '#packages/os'
import type { NewEntry } from '#packages/sessions'
import { agent } from '../extensions/lab/agent/index.ts'
import { knowDocuments } from '../extensions/lab/engine/automations/events/documents.ts'
import { onLabEvent } from '../extensions/lab/engine/automations/events/raise.ts'
import { testBase } from '../extensions/lab/engine/bench/test-base.ts'
import { workerOf } from '../extensions/lab/engine/calls/who.ts'
import { bringIn } from '../extensions/lab/engine/data/bring/bring-in.ts'
import { indexExperiment } from '../extensions/lab/engine/places/indexed.ts'
import { writePlace } from '../extensions/lab/engine/places/place-records.ts'
import { recordOf } from '../extensions/lab/engine/places/records.ts'
import { mark, openSession } from '../extensions/lab/engine/places/sessions.ts'
import { makeExperiment } from '../extensions/lab/engine/places/workspace.ts'
import { planPull } from '../extensions/lab/engine/pulls/plan-pull.ts'
import { startPull } from '../extensions/lab/engine/pulls/start-pull.ts'
import { runFile } from '../extensions/lab/engine/runs/bench-runs.ts'
import { engineRun } from '../extensions/lab/engine/runs/engine-run.ts'
import { lab, useLab } from '../extensions/lab/engine/state/lab.ts'
import { threadOf } from '../extensions/lab/engine/thread/thread-view.ts'
import { turnIn } from '../extensions/lab/engine/turns/turn-in.ts'
import { homeCards } from '../extensions/lab/engine/views/home-cards.ts'

/*
 * What a run costs beyond its program: measuring and keeping a place of 20,000 files, beside git alone;
 * a program that prints without pause, beside itself alone; and how long the engine answers nobody.
 *
 * What a message costs beyond its agent, a step more in a long thread beside one in a short thread, and
 * a big table that comes in.
 *
 * How soon a new file in Documents is heard, what a pull costs beyond its bytes, and what the home costs
 * with many experiments.
 */

const LINES = 200_000
const FOLDERS = 200
const FILES = 100
const TIMES = 3
const CALLS = 20
const ROWS = 100_000
const EXPERIMENTS = 1_000
const GIGABYTES = 2
/** Milliseconds that a file rests before it is told. */
const REST = 250

/** A process of its own, or its work would count as the engine’s. It sends so many MB to everybody. */
const SERVER = `
  const piece = Buffer.alloc(2 ** 20)
  const pieces = Array(Number(process.argv[1])).fill(piece)
  const server = require('node:http').createServer((_, answer) => {
    answer.setHeader('content-length', pieces.length * piece.length)
    require('node:stream').Readable.from(pieces).pipe(answer)
  })
  server.listen(0, '127.0.0.1', () => console.log(server.address().port))
`
const MODEL = '@openrouter/anthropic/claude-haiku-5.5'

process.env.TESSARY_GIT ??= find('git') ?? ''
const home = realpathSync(mkdtempSync(join(tmpdir(), 'bench-lab-')))
testBase(home)
const e = engine({
  home,
  quiet: true,
  env: { OPENROUTER_API_KEY: 'a-key' },
  keychain: memoryKeychain(),
  fetch: async () => Response.json({ data: { total_credits: 5, total_usage: 0 } }),
})
Object.assign(e.llm, {
  chat: async (): Promise<ChatAnswer> => {
    const usage = { in: 1, out: 1 }
    return { text: 'It does.', calls: [], cost: null, usage, model: MODEL, finish: 'stop' }
  },
})
const waits = monitorEventLoopDelay({ resolution: 5 })
try {
  const apps = await load([join(import.meta.dirname, '../extensions/lab')])
  await inEngine(e, async () => {
    useLab({ install: false, inventory: { atStart: false } })
    mount(e, apps)
    for (const app of apps) await app.start?.(e)
    const { id, pile } = await makeExperiment(lab().root, { question: 'What does a run cost?' })
    await e.models.who.refresh(true)
    await compareTurns(id, pile)
    await compareThreads()
    await bringRows(id)
    await comparePrinting(id, pile)
    await comparePlaces(id, pile)
    await hearFile()
    compareHomes()
    await comparePulls(id)
  })
} finally {
  e.close()
  rmSync(home, { recursive: true, force: true })
}

async function compareTurns(id: string, pile: string) {
  const by = { model: MODEL }
  const runner = runnerFor(workerOf(by))
  const newRun = () =>
    e.runs.start({ app: 'lab', function: 'lab.task', origin: 'app', what: '' }).id
  const ask = { session: 'bare', text: 'hello', state: {}, runner, folders: [pile] }
  const alone = await fastest(() => e.agents.turn(agent, { ...ask, run: newRun() }))
  waits.enable()
  const whole = await fastest(() => turnIn(id, { text: 'hello', by, run: newRun() }))
  tell('a turn of a played model', whole, alone, 'the agent’s part alone')
}

async function compareThreads() {
  const [short, long] = [await threadWith(3), await threadWith(300)]
  const floor = await fastest(short)
  waits.reset()
  tell('a step more in a thread of 300 turns', await fastest(long), floor, 'one in a thread of 3')
}

/** Gives what writes a step more into an experiment’s chat, and reads that. */
async function threadWith(turns: number) {
  const { id } = await makeExperiment(lab().root, { question: `${turns} turns` })
  const session = openSession(id)
  const step = (n: string) => {
    const call = { id: n, name: 'lab_read_file', args: { path: 'question.md' } }
    e.sessions.add({ kind: 'call', session, call } as NewEntry)
    e.sessions.add({ kind: 'result', session, call, result: 'line\n'.repeat(200) } as NewEntry)
  }
  e.sessions.entries.batch(() => {
    for (let exchange = 1; exchange <= turns; exchange++) {
      e.sessions.add({ kind: 'user', session, exchange, text: 'hello' })
      for (let n = 0; n < CALLS; n++) step(`${exchange}-${n}`)
      mark(id, 'lab.end', 'Done', { tone: 'done', secs: 1, dollars: 0 })
    }
  })
  threadOf(id)
  let more = 0
  return () => {
    more += 1
    step(`more-${more}`)
    threadOf(id)
  }
}

async function bringRows(id: string) {
  const rows = Array.from({ length: ROWS }, (_, n) => ({ n, text: `message ${n} `.repeat(20) }))
  e.add(
    defineFunction({
      name: 'bench.rows',
      tier: 'read',
      says: 'Reads many rows',
      input: z.object({}),
      effect: [],
      story: { doing: () => 'Reading', done: () => 'Read' },
      run: () => ({ summary: 'Read', data: rows }),
    }),
  )
  const floor = await fastest(() => JSON.stringify(rows))
  waits.reset()
  const whole = await fastest(async () => {
    const options = { by: { who: 'you' }, caller: { origin: 'button', user: true } } as const
    const ask = { from: 'call', what: { name: 'bench.rows' }, as: 'csv' } as const
    const { failed } = await bringIn(id, ask, { ...options, allowed: () => true })
    if (failed) throw new Error(failed)
  })
  tell(`${ROWS} rows brought in`, whole, floor, 'their JSON')
}

async function comparePrinting(id: string, pile: string) {
  writeFileSync(join(pile, 'print.py'), `for n in range(${LINES}): print('line', n)`)
  const python = join(home, 'cache/lab/env/base/.venv/bin/python')
  const alone = await fastest(() => {
    execFileSync(python, ['-u', 'print.py'], { cwd: pile, maxBuffer: 2 ** 30 })
  })
  waits.reset()
  const asRun = await fastest(() => runFile(id, 'print.py'))
  tell(`${LINES} lines printed`, asRun, alone, 'the bare program')
}

async function comparePlaces(id: string, pile: string) {
  for (let folder = 0; folder < FOLDERS; folder++) {
    mkdirSync(join(pile, `${folder}`))
    for (let file = 0; file < FILES; file++) {
      writeFileSync(join(pile, `${folder}/${file}`), `${folder} ${file}`)
    }
  }
  const run = () =>
    engineRun(id, 'data', 'Nothing', {}, { who: 'you' }, async () => ({ ok: true })).done
  await run()
  const { cmd, args } = toolRun('git')
  const where = [`--git-dir=${join(recordOf(pile), '.git')}`, `--work-tree=${pile}`]
  const alone = await fastest(() => {
    execFileSync(cmd, [...args, ...where, 'status', '--short'], { cwd: pile })
  })
  waits.reset()
  const whole = await fastest(run)
  tell(`a run’s begin and end among ${FOLDERS * FILES} files`, whole, alone, 'git status')
}

/** Among the files of `comparePlaces`, while a run writes its log. */
async function hearFile() {
  const documents = join(lab().root, 'documents')
  await knowDocuments()
  const log = setInterval(() => appendFileSync(join(documents, 'run.log'), 'line'), 20)
  let n = 0
  waits.reset()
  const whole = await fastest(async () => {
    n += 1
    const { promise, resolve } = Promise.withResolvers<void>()
    onLabEvent((_, { path }) => path === `documents/new-${n}.csv` && resolve())
    writeFileSync(join(documents, `new-${n}.csv`), 'a,b')
    await promise
  })
  clearInterval(log)
  onLabEvent()
  tell(`a new file heard among ${FOLDERS * FILES}`, whole, REST, 'the rest that a file is given')
}

function compareHomes() {
  const time = () => {
    const start = performance.now()
    homeCards()
    return performance.now() - start
  }
  const add = (from: number, to: number) => {
    const { root } = lab()
    for (let n = from; n < to; n++) {
      const pile = join(root, 'documents/Experiments', `e${n}`)
      mkdirSync(pile, { recursive: true })
      writeFileSync(join(pile, 'question.md'), `# Question ${n}\n`)
      writePlace(root, `e${n}`, { place: `e${n}` })
      indexExperiment(`e${n}`)
    }
    time()
    return Math.min(time(), time(), time())
  }
  const few = add(0, 10)
  waits.reset()
  tell(`the home with ${EXPERIMENTS} experiments`, add(10, EXPERIMENTS), few, 'that with 10')
}

/** From a server on this computer, which plays the Hub. */
async function comparePulls(id: string) {
  const piece = Buffer.alloc(2 ** 20)
  const pieces = GIGABYTES * 1024
  const hash = createHash('sha256')
  for (let n = 0; n < pieces; n++) hash.update(piece)
  const sha256 = hash.digest('hex')
  const size = pieces * piece.length
  const server = spawn(process.execPath, ['-e', SERVER, `${pieces}`])
  const [port] = await once(server.stdout, 'data')
  const address = `http://127.0.0.1:${String(port).trim()}/`
  useLab({
    install: false,
    async fetch(url, init) {
      if (!String(url).includes('/api/')) return fetch(address, init as RequestInit)
      const lfs = { sha256, size, pointerSize: 1 }
      const weights = { rfilename: 'model.safetensors', size, blobId: sha256.slice(0, 40), lfs }
      return Response.json({ id: 'org/tiny', sha: 'a'.repeat(40), siblings: [weights] })
    },
  })

  const start = performance.now()
  const { body } = await fetch(address)
  if (body) await pipeline(Readable.fromWeb(body as never), createWriteStream(join(home, 'alone')))
  const alone = performance.now() - start
  const plan = await planPull({ model: 'org/tiny' }, id)
  waits.reset()
  const began = performance.now()
  const { error } = await (await startPull(id, plan, { who: 'you' })).done
  if (error) throw new Error(error)
  tell(`a pull of ${GIGABYTES} GB`, performance.now() - began, alone, 'fetch into a file')
  server.kill()
}

function tell(what: string, ms: number, floor: number, of: string) {
  const wait = (waits.max / 1e6).toFixed(0)
  const ratio = (ms / floor).toFixed(1)
  console.log(
    `${what}: ${ms.toFixed(0)} ms, ${ratio} times ${of}; the door waited ${wait} ms at most`,
  )
}

async function fastest(work: () => unknown): Promise<number> {
  const times: number[] = []
  for (let n = 0; n < TIMES; n++) {
    const start = performance.now()
    await work()
    times.push(performance.now() - start)
  }
  return Math.min(...times)
}
