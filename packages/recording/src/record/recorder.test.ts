import assert from 'node:assert/strict'
import { execFile } from 'node:child_process'
import {
  chmodSync,
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { setTimeout } from 'node:timers/promises'
import { promisify } from 'node:util'
import { Clock, Ids, Net } from '#packages/store/light.ts'
import { readCalls, readTurn } from '../folder/flow-files.ts'
import { verify } from '../folder/seal.ts'
import type { FetchCall, FlowSeams, PlayedWorld } from '../types/index.ts'
import { Recorder } from './recorder.ts'

const KEY = 'a-key-of-theirs'

function scratch(t: TestContext): string {
  const dir = mkdtempSync(join(tmpdir(), 'recorder-'))
  t.after(() => rmSync(dir, { recursive: true, force: true }))
  return dir
}

function bodyOf(pieces: Uint8Array<ArrayBuffer>[]) {
  return new ReadableStream({
    start(out) {
      for (const piece of pieces) out.enqueue(piece)
      out.close()
    },
  })
}

/** A recorder on a hand-written world. */
function recording(t: TestContext, world: PlayedWorld, seams: Partial<FlowSeams> = {}) {
  const dir = scratch(t)
  const home = join(dir, 'home')
  const flow = join(dir, 'flow')
  const recorder = new Recorder({
    dir: flow,
    flow: 'demo',
    home,
    secrets: [KEY],
    world,
    plays: true,
  })
  recorder.start(seams)
  t.after(() => Net.real() || recorder.stop())
  return { recorder, dir: flow, home }
}

const fetchCalls = (dir: string) => readCalls(dir) as FetchCall[]

test('requests are kept as they were answered, in the order in which they began', async (t) => {
  const picture = Uint8Array.of(0xff, 0, 0xfe)
  const answers: Record<string, () => Promise<Response> | Response> = {
    '/slow': async () => {
      await setTimeout(20)
      return Response.json({ token: 'x', key: KEY, usage: { cost: 0.25 } })
    },
    '/stream': () => {
      const lines = ['data: é 1\n\n', 'data: "usage" "cost":0.5\n\n'].map((line) =>
        Buffer.from(line),
      )
      return new Response(bodyOf(lines), {
        headers: { 'content-type': 'text/event-stream' },
      })
    },
    '/picture': () => new Response(picture, { headers: { 'content-type': 'image/png' } }),
    '/unread': () => new Response(picture, { headers: { 'content-type': 'image/png' } }),
    '/empty': () => new Response(null, { status: 204 }),
    '/broken': () => Promise.reject(new TypeError(`no ${KEY}`)),
  }
  const { recorder, dir } = recording(t, {
    fetch: async (input) =>
      (await answers[new URL(String(input)).pathname]?.()) ?? Response.error(),
  })
  const ask = (path: string) => Net.fetch(`https://api.openrouter.ai${path}`)

  const slow = ask('/slow')
  assert.equal(await (await ask('/stream')).text(), 'data: é 1\n\ndata: "usage" "cost":0.5\n\n')
  assert.deepEqual(await (await ask('/picture')).bytes(), picture)
  await ask('/unread')
  assert.equal((await ask('/empty')).body, null)
  await assert.rejects(ask('/broken'), TypeError)
  assert.deepEqual(recorder.unfinished, [
    'GET api.openrouter.ai/slow',
    'GET api.openrouter.ai/unread',
  ])
  assert.equal((await (await slow).json()).key, KEY)
  await ask('/slow')

  const head = recorder.stop()
  assert.deepEqual(
    { calls: head.calls, cost: head.cost, net: head.seams.fetch, sealed: verify(dir).ok },
    {
      calls: 7,
      cost: { openrouter: 1 },
      net: { real: false, why: 'a hand-written play' },
      sealed: true,
    },
  )
  const calls = fetchCalls(dir)
  assert.deepEqual(
    calls.map(({ n, request, turn }) => [n, request.path, turn]),
    [
      [0, '/slow', 1],
      [1, '/stream', 1],
      [2, '/picture', 1],
      [3, '/unread', 1],
      [4, '/empty', 1],
      [5, '/broken', 1],
      [6, '/slow', 2],
    ],
  )
  const [first, stream, image, unread, empty, broken] = calls.map(({ answer }) => answer)
  assert.deepEqual(JSON.parse(first?.body ?? ''), {
    token: '<key>',
    key: '<key>',
    usage: { cost: 0.25 },
  })
  assert.deepEqual(
    stream?.chunks?.map(([, text]) => text),
    ['data: é 1\n\n', 'data: "usage" "cost":0.5\n\n'],
  )
  assert.deepEqual(readFileSync(join(dir, 'files', image?.file ?? '')), Buffer.from(picture))
  assert.deepEqual([unread?.status, unread?.file, empty?.body], [200, undefined, ''])
  assert.deepEqual(broken, { error: { name: 'TypeError', message: 'no <key>' } })
})

test('a server on this computer is asked with all options, and not kept', async (t) => {
  const server = createServer((_, answer) => answer.end('here')).listen(0, '127.0.0.1')
  t.after(() => server.close())
  await new Promise((resolve) => server.once('listening', resolve))
  const { port } = server.address() as AddressInfo
  let dispatcher: unknown
  const { recorder, dir } = recording(t, {
    fetch: (input, init) => {
      dispatcher = (init as { dispatcher?: unknown }).dispatcher
      return fetch(input)
    },
  })
  const options = { dispatcher: {} }
  const answer = await recorder.fetch(`http://127.0.0.1:${port}`, options as RequestInit)
  assert.deepEqual([await answer.text(), dispatcher], ['here', options.dispatcher])
  recorder.stop()
  assert.deepEqual(readCalls(dir), [])
})

test('what a reader gives up, what breaks and what outlasts the recording', async (t) => {
  const endless = (type: string, error?: Error) => {
    let pieces = 0
    const body = new ReadableStream({
      pull(out) {
        if (error && pieces === 1) out.error(error)
        else out.enqueue(Buffer.from(`${pieces++}`))
      },
    })
    return new Response(body, { headers: { 'content-type': type } })
  }
  const { recorder, dir } = recording(t, {
    fetch: async (input) => {
      const { pathname } = new URL(String(input))
      const type = pathname.includes('file') ? 'video/mp4' : 'text/event-stream'
      return endless(type, pathname.startsWith('/broken') ? new Error('cut') : undefined)
    },
  })
  const readerOf = async (path: string) => {
    const { body } = await recorder.fetch(`https://a.example${path}`)
    assert.ok(body)
    const reader = body.getReader()
    await reader.read()
    return reader
  }
  for (const path of ['/stream', '/file']) await (await readerOf(path)).cancel()
  for (const path of ['/broken-stream', '/broken-file']) {
    await assert.rejects((await readerOf(path)).read(), /cut/)
  }
  const late = [await readerOf('/late-stream'), await readerOf('/late-file')]
  recorder.stop()
  for (const reader of late) await reader.read().then(() => reader.cancel())

  const error = { name: 'Error', message: 'cut' }
  assert.deepEqual(
    fetchCalls(dir).map(({ request, answer }) => [
      request.path,
      answer.chunks?.map(([, text]) => text) ??
        (answer.file && readFileSync(join(dir, 'files', answer.file), 'utf8')),
      answer.error,
    ]),
    [
      ['/stream', ['0'], undefined],
      ['/file', '0', undefined],
      ['/broken-stream', ['0'], error],
      ['/broken-file', undefined, error],
    ],
  )
  assert.ok(verify(dir).ok)
  assert.equal(readdirSync(join(dir, 'files')).length, 1)
})

test('a look at a task names the request that began it', async (t) => {
  const { recorder, dir } = recording(t, { fetch: async () => Response.json({}) })
  const [task, other] = [
    '8c8805c9-f231-4ab1-b609-722b388114b1',
    'f811b7ab-4bb4-4b2d-a73d-40f8d8753105',
  ]
  const post = (body: unknown) =>
    recorder.fetch('https://api.runware.ai/v1', { method: 'POST', body: JSON.stringify(body) })
  await Promise.all([
    recorder.fetch('https://a.example'),
    post([{ taskType: 'imageInference', taskUUID: task }]),
  ])
  await post([{ taskType: 'getResponse', taskUUID: task }])
  await post([{ taskType: 'getResponse', taskUUID: other }])
  recorder.stop()
  const polls = fetchCalls(dir).map(({ poll }) => poll && [poll.id, poll.from])
  assert.deepEqual(polls, [undefined, undefined, [task, 1], [other, null]])
})

test('programs are kept as the fence lets them out, with the files that they made', async (t) => {
  const dir = scratch(t)
  const video = join(dir, 'video.mp4')
  const recorder = new Recorder({
    dir: join(dir, 'flow'),
    flow: 'demo',
    home: dir,
    fence: (programs) => ({
      ...programs,
      asks: (_, args) => args.map((arg) => arg.replace('all', 'ours')),
    }),
  })
  recorder.start({ made: (_, args) => args.filter((arg) => arg.endsWith('.mp4')) })
  const { exec, spawn } = recorder.programs
  const result = await exec('/bin/sh', ['-c', 'printf all; printf "\\0$0" > "$1"', 'all', video])
  const run = spawn('sh', ['-c', 'echo one; echo two >&2; exec sleep 9'], { lines: '\n' })
  const lines: string[] = []
  await new Promise<void>((resolve) => {
    run.onLine((line) => void (lines.push(line) === 2 && resolve()))
  })
  run.stop()
  run.stop()
  await run.done
  recorder.stop()

  assert.equal(result.out, 'ours')
  const [first, second] = readCalls(join(dir, 'flow'))
  assert.ok(first?.seam === 'exec' && second?.seam === 'spawn')
  assert.deepEqual(first.request, {
    args: ['-c', 'printf ours; printf "\\0$0" > "$1"', 'ours', '<home>/video.mp4'],
    cmd: 'sh',
  })
  const { made, ...answer } = first.answer
  assert.deepEqual(answer, { code: 0, out: 'ours', err: '' })
  const [digest = ''] = Object.values(made ?? {})
  assert.deepEqual(Object.keys(made ?? {}), ['<home>/video.mp4'])
  assert.equal(readFileSync(join(dir, 'flow/files', digest), 'utf8'), '\0ours')
  assert.deepEqual(second.answer.chunks.map(([, line, error]) => [line, error]).sort(), [
    ['one', undefined],
    ['two', 1],
  ])
  assert.equal(typeof second.answer.stopped, 'number')
})

test('the Lab’s runs are kept with their lines, also one that failed', async (t) => {
  let bench: unknown
  const { recorder, dir, home } = recording(
    t,
    {
      bench: {
        async file(_, file, args, { onLine }) {
          onLine?.(`${file} ${args?.length}`, true)
          return { out: home }
        },
        snippet: () => Promise.reject(new Error('no')),
      },
    },
    { bench: { real: undefined, use: (used) => (bench = used), made: () => [join(home, 'gone')] } },
  )
  const lines: string[] = []
  const runs = bench as NonNullable<PlayedWorld['bench']>
  await runs.file('e', 'a.ts', undefined, { onLine: (line) => lines.push(line), by: 'codex' })
  await assert.rejects(runs.snippet('e', '1', {}), /no/)
  recorder.stop()
  assert.deepEqual({ bench, lines }, { bench: null, lines: ['a.ts 0'] })
  const calls = readCalls(dir).map(({ request, answer }) => [request, { ...answer, chunks: 0 }])
  assert.deepEqual(calls, [
    [
      { args: [], by: 'codex', experiment: 'e', file: 'a.ts', kind: 'file' },
      { value: { out: '<home>' }, chunks: 0 },
    ],
    [
      { code: '1', experiment: 'e', kind: 'snippet' },
      { error: { name: 'Error', message: 'no' }, chunks: 0 },
    ],
  ])
})

test('a helper’s run is taken from its wrapper, though it still goes on', async (t) => {
  const dir = scratch(t)
  const helper = join(dir, 'helper')
  writeFileSync(helper, `#!/bin/sh\necho '{"total_cost_usd":0.5}'\necho "$1 ${KEY}"\n`)
  chmodSync(helper, 0o755)
  const taps: unknown[] = []
  const { recorder, dir: flow } = recording(
    t,
    { helperBin: { codex: helper } },
    {
      helpers: ['codex', 'claude-code'].map((id) => ({
        helper: id,
        bin: null,
        use: (tap) => taps.push(tap?.bin ?? tap),
      })),
    },
  )
  const [script] = taps
  assert.ok(typeof script === 'string')
  const { stdout } = await promisify(execFile)(script, ['--version'])
  const head = recorder.stop()

  assert.match(stdout, /--version a-key-of-theirs/)
  assert.deepEqual(
    {
      taps: taps.slice(1),
      cost: head.cost,
      seams: [head.seams['helper:codex'], head.seams['helper:claude-code']],
    },
    {
      taps: [null],
      cost: { codex: 0.5 },
      seams: [
        { real: false, why: 'a hand-written play' },
        { real: true, why: 'not on this Mac: nothing to record' },
      ],
    },
  )
  const [call] = readCalls(flow)
  assert.ok(call?.seam === 'helper')
  assert.deepEqual(call.answer, { turn: 'helpers/1.jsonl', code: 0 })
  const lines = readTurn(flow, call.answer.turn).events.map(([, , line]) => line)
  assert.deepEqual(lines, ['{"total_cost_usd":0.5}', '--version <key>'])
  assert.ok(!existsSync(join(script, '..')))
})

test('a start that is refused or fails leaves all as it was', (t) => {
  const dir = scratch(t)
  const options = { dir, flow: 'demo', home: dir }
  writeFileSync(join(dir, 'calls.jsonl'), 'an older flow')
  assert.throws(() => new Recorder({ ...options, world: { fetch } }).start({}), {
    name: 'RecordRefused',
    message: "The recorder won't start: a hand-written net is the world",
  })
  assert.ok(existsSync(join(dir, 'calls.jsonl')))

  const broken = () => {
    throw new Error('no seam')
  }
  const seams = { bench: { real: undefined, use: broken, made: () => [] } }
  assert.throws(() => new Recorder(options).start(seams), /no seam/)
  assert.deepEqual([Net.real(), Ids.real(), Clock.real()], [true, true, true])
  assert.deepEqual(readdirSync(dir), [])

  // Another engine records there: this test’s parent stands for it.
  writeFileSync(join(dir, 'recorder.pid'), `${process.ppid}`)
  writeFileSync(join(dir, 'calls.jsonl'), 'its day')
  assert.throws(() => new Recorder(options).start({}), /is recording in/)
  assert.ok(existsSync(join(dir, 'calls.jsonl')))
})

test('what can’t be kept is answered all the same, and told of', async (t) => {
  const body = 'long '.repeat(20_000)
  const bytes = Uint8Array.of(1, 0)
  const { recorder, dir } = recording(t, {
    fetch: async (input) => {
      const isVideo = String(input).endsWith('video')
      return new Response(isVideo ? bytes : body, {
        headers: { 'content-type': isVideo ? 'video/mp4' : 'text/plain' },
      })
    },
  })
  // As on a full disk, nothing can be written there.
  writeFileSync(join(dir, 'files'), '')
  t.mock.method(console, 'error', () => {})
  const get = async (path: string) => (await Net.fetch(`https://example.com/${path}`)).arrayBuffer()
  assert.equal((await get('text')).byteLength, body.length)
  assert.equal((await get('video')).byteLength, bytes.length)
  assert.deepEqual(recorder.unfinished, ['GET example.com/text', 'GET example.com/video'])
  assert.equal(recorder.stop().lost?.length, 2)
})
