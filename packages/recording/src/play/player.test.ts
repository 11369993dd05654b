import assert from 'node:assert/strict'
import { execFile } from 'node:child_process'
import { once } from 'node:events'
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { test } from 'node:test'
import type { LoadWhatsapp } from '#packages/contracts'
import type { HelperTap } from '#packages/helpers'
import { Clock, Ids, makeId, Net } from '#packages/store/light.ts'
import { writeTurn } from '../folder/flow-files.ts'
import { keep } from '../folder/keep.ts'
import { seal } from '../folder/seal.ts'
import { Player } from './player.ts'
import { ask, post, replay, START } from './scratch-recording.ts'
import { isStatusRead } from './status-reads.ts'

const GET = { method: 'GET', host: 'api.example.com', path: '/a' }

test('a read may be asked again, anything else is a miss that tells what differs', async (t) => {
  const { player } = replay(t, [
    { seam: 'fetch', request: GET, answer: { status: 201, body: 'one' }, at: 0 },
    { seam: 'fetch', request: GET, answer: { body: 'two' }, at: 60_000 },
    post({ say: 'hello', n: 1 }, { body: 'hi' }),
    { seam: 'exec', request: { cmd: 'gh', args: ['--version'] }, answer: { code: 0, out: 'gh 2' } },
  ])
  const get = async () => (await player.fetch('https://api.example.com/a')).text()
  assert.deepEqual([await get(), await get(), await get()], ['one', 'two', 'one'])
  for (let times = 0; times < 2; times++) {
    assert.equal((await player.programs.exec('gh', ['--version'])).out, 'gh 2')
  }

  const misses = [
    [{ say: 'hello', n: 2 }, 'the nearest recorded differs at body.n: was 1, now 2'],
    [{ say: 'hello', n: 1 }, undefined],
    [{ say: 'hello', n: 1 }, 'asked more often than it was recorded'],
  ] as const
  for (const [body, ending] of misses) {
    if (!ending) await ask(player, body)
    else {
      await assert.rejects(ask(player, body), {
        name: 'RecordingMiss',
        message: `Not in the recording (fetch): POST api.example.com/ — ${ending}`,
      })
    }
  }
  assert.throws(() => player.programs.spawn('/bin/gh', ['api', 'x']), {
    message: 'Not in the recording (spawn): gh api x — nothing like it was recorded',
  })
  assert.throws(() => player.stop(), /body\.n/)
  assert.ok(Net.real() && Clock.real() && Ids.real())
  const { misses: all, unplayed, again } = player.stop({ quiet: true })
  assert.deepEqual({ misses: all.length, unplayed, again }, { misses: 3, unplayed: [], again: 2 })
})

for (const [args, may] of [
  [['api', 'user', '--jq', '.login'], true],
  [['api', 'user', '--jq=.login', '-q', '.id'], true],
  [['api', 'user', '-X', 'POST'], false],
  [['api', 'user', '--jq'], false],
  [['--version', 'x'], false],
  [['auth', 'status', '--hostname', 'x'], true],
] as const) {
  test(`gh ${args.join(' ')} ${may ? 'only' : 'doesn’t only'} tell how things are`, () => {
    assert.equal(isStatusRead({ cmd: 'gh', args: [...args] }), may)
    assert.equal(isStatusRead({ cmd: 'gh', args: [...args], input: 'x' }), false)
  })
}

test('later answers name this run’s ids and UUIDs, and its folders', async (t) => {
  const [before, now] = ['8c8805c9-f231-4ab1-b609-722b388114b1', crypto.randomUUID()]
  const start = post({ run: 'run-<t>4f09c1', task: before }, { body: 'ok' })
  const streamed = post('b', { head: 0, chunks: [[0, `run-mfx2k9qa4f09c1 ${before} <home>/a`]] })
  const { player, home } = replay(t, [start, streamed])
  const run = makeId('run')
  await ask(player, { run, task: now })
  assert.equal(await (await ask(player, 'b')).text(), `${run} ${now} ${home}/a`)
})

test('a key of this run stands as in the recording, also one typed meanwhile', async (t) => {
  const secrets: string[] = []
  const { player } = replay(t, [post({ say: '<key>' }, { body: 'ok' })], { secrets })
  secrets.push('open sesame')
  assert.equal((await ask(player, { say: 'open sesame' })).status, 200)
})

test('a look at a task is answered by the time since it began', async (t) => {
  const [task, now] = ['8c8805c9-f231-4ab1-b609-722b388114b1', crypto.randomUUID()]
  const request = (body: unknown) => ({ method: 'POST', host: 'api.runware.ai', path: '/', body })
  const look = (taskUUID: string) => [{ taskType: 'getResponse', taskUUID }]
  const { player } = replay(t, [
    { seam: 'fetch', request: request([{ taskUUID: task }]), answer: { body: '' }, took: 10 },
    ...[0, 2_000, 5_000].map((since) => ({
      seam: 'fetch' as const,
      request: request(look(task)),
      answer: { body: `${since} ${task}` },
      at: since + 10,
      took: 1,
      poll: { id: task, since, from: 0 },
    })),
  ])
  const send = async (body: unknown) => {
    const init = { method: 'POST', body: JSON.stringify(body) }
    return (await player.fetch('https://api.runware.ai/', init)).text()
  }
  await send([{ taskUUID: now }])
  const answers: string[] = []
  for (const ms of [0, 3_000, 500, 2_000]) {
    await player.sleep(ms)
    answers.push(await send(look(now)))
  }
  assert.deepEqual(
    answers,
    [0, 2_000, 2_000, 5_000].map((since) => `${since} ${now}`),
  )
})

test('a stop ends what is under way, and what was stopped isn’t over before', async (t) => {
  const failure = { name: 'AbortError', message: 'This operation was aborted' }
  const { player } = replay(t, [
    post('a', { error: failure }, 6, 10),
    post('b', { error: { name: 'TypeError', message: 'fetch failed' } }, 0, 5),
    post('c', { chunks: [[0, 'c']], error: failure }, 6, 10),
    {
      seam: 'spawn',
      request: { cmd: 'serve', args: [] },
      answer: {
        code: 143,
        out: 'up\ndown',
        chunks: [
          [1, 'up'],
          [9, 'down', 1],
        ],
        stopped: 5,
      },
      at: 6,
      took: 10,
    },
  ])
  await assert.rejects(ask(player, 'b'), TypeError)

  const stop = new AbortController()
  const { signal } = stop
  const log: string[] = []
  const under = [
    ask(player, 'a', { signal }),
    ask(player, 'c', { signal }).then((response) => response.text()),
  ].map((work) => work.catch((error: Error) => log.push(error.name)))
  const program = player.programs.spawn('serve', [])
  program.onLine((line, fromError) => {
    log.push(`${line} ${fromError}`)
    if (line === 'down') setTimeout(() => program.stop(), 20)
  })
  assert.equal((await program.done).code, 143)
  assert.deepEqual(
    { log, running: program.running() },
    { log: ['up false', 'down true'], running: false },
  )
  stop.abort()
  await Promise.all(under)
  assert.deepEqual(log.slice(2), ['AbortError', 'AbortError'])
  await assert.rejects(ask(player, 'x', { signal }), { name: 'AbortError' })
  assert.equal(player.stop().misses.length, 0)
})

test('files that a program made are put back, but nowhere else', async (t) => {
  const places = [
    '<home>/work/a.txt',
    '/etc/tessary-test',
    '<home>/out/b.txt',
    // It could name the root as the work folder.
    '<home>/settings.json',
    '<home>/Extensions/theirs/index.ts',
    '<home>/work/shop/.git/config',
  ]
  const { player, dir, home } = replay(
    t,
    places.map((path, n) => ({
      seam: 'exec',
      request: { cmd: 'get', args: [`${n}`] },
      answer: { code: 0, made: { [`<home>/c/${n}.txt`]: '0'.repeat(64), [path]: '0'.repeat(64) } },
    })),
  )
  mkdirSync(join(dir, 'files'))
  writeFileSync(join(dir, 'files', '0'.repeat(64)), 'In <home>')
  symlinkSync(tmpdir(), join(home, 'out'))
  await player.programs.exec('get', ['0'])
  assert.equal(readFileSync(join(home, 'work/a.txt'), 'utf8'), `In ${home}`)
  for (const n of ['1', '2', '3', '4', '5']) {
    await assert.rejects(player.programs.exec('get', [n]), /a place that/)
  }
  assert.deepEqual(readdirSync(home).sort(), ['c', 'out', 'work'])
  assert.deepEqual(readdirSync(join(home, 'c')), ['0.txt'])
  assert.ok(!existsSync(join(tmpdir(), 'b.txt')))
})

test('a server on this computer is really asked', async (t) => {
  const server = createServer((_, response) => response.end('here')).listen(0, '127.0.0.1')
  await once(server, 'listening')
  t.after(() => server.close())
  const { player } = replay(t, [])
  const { port } = server.address() as AddressInfo
  assert.equal(await (await player.fetch(`http://127.0.0.1:${port}/`)).text(), 'here')
})

test('runs of the Lab come with their lines, their value or their failure', async (t) => {
  const request = { kind: 'snippet', experiment: 'exp', code: '1 + 1' }
  const { player, home } = replay(t, [
    {
      seam: 'bench',
      request,
      answer: { value: { at: '<home>/a' }, chunks: [[5, 'two', 1]] },
      took: 9,
    },
    {
      seam: 'bench',
      request,
      answer: { error: { name: 'Error', message: 'no' }, chunks: [] },
      at: 10,
    },
  ] as Parameters<typeof replay>[1])
  const lines: unknown[] = []
  const onLine = (...line: unknown[]) => lines.push(line)
  assert.deepEqual(await player.bench.snippet('exp', '1 + 1', { onLine }), { at: `${home}/a` })
  assert.deepEqual(lines, [['two', true]])
  await assert.rejects(player.bench.snippet('exp', '1 + 1', {}), /^Error: no$/)
})

test('a recording that was changed isn’t played, and every seam is put back', (t) => {
  const { TZ } = process.env
  const { player, dir, home } = replay(t, [], { head: { zone: 'Pacific/Auckland' } })
  assert.equal(Clock.date().getHours(), 1)
  assert.throws(() => player.start({}), /The player is on already/)
  player.stop()
  assert.equal(process.env.TZ, TZ)
  assert.throws(() => new Player({ dir, home }), /seal: \(the seal\) missing$/)
  seal(dir)
  keep(dir, 'a')
  writeFileSync(join(dir, 'calls.jsonl'), '\n')
  assert.throws(() => new Player({ dir, home }), /seal: calls.jsonl changed, files\/\w+ added$/)

  const broken = (bench: unknown) => {
    if (bench) throw new Error('no bench')
  }
  const other = new Player({ dir, home, unsealed: true })
  assert.throws(
    () => other.start({ bench: { use: broken, real: undefined, made: () => [] } }),
    /no bench/,
  )
  assert.ok(Net.real() && Clock.real() && Ids.real())
})

test('WhatsApp tells what was recorded, and a message comes to the same end', async (t) => {
  const refusal = { name: 'ReadOnly', message: 'Not recorded' }
  const event = (n: number, at: number) => ({
    seam: 'whatsapp',
    request: { socket: 0, event: 'messages.upsert', n },
    answer: { value: { event: n }, since: at },
    at,
  })
  const send = { socket: 0, send: { jid: 'ada', text: 'hello' } }
  const seam: { load?: LoadWhatsapp | null } = {}
  const { player } = replay(
    t,
    [
      event(0, 10),
      post('a', { body: '' }, 0, 15),
      event(1, 20),
      { seam: 'whatsapp', request: send, answer: { error: refusal, since: 30 }, at: 30 },
    ] as Parameters<typeof replay>[1],
    {
      seams: {
        whatsapp: { use: (load) => Object.assign(seam, { load }), real: async () => assert.fail() },
      },
    },
  )
  const library = await seam.load?.()
  const socket = library?.makeSocket({} as never)
  const log: unknown[] = []
  const { promise, resolve } = Promise.withResolvers<void>()
  socket?.ev.on('messages.upsert', (n: number) => log.push(n) === 3 && resolve())
  await ask(player, 'a').then(() => log.push('a'))
  await promise
  assert.deepEqual(log, [0, 'a', 1])
  await assert.rejects(async () => socket?.sendMessage('ada', { text: 'hello' }), refusal)
  await assert.rejects(async () => socket?.sendMessage('ada', { text: 'bye' }), /send\.text/)
  assert.equal(player.stop({ quiet: true }).unplayed.length, 0)
})

test('a helper’s lines keep the clock, and answers after them wait', async (t) => {
  const request = { helper: 'codex', args: ['app-server'], folder: '<home>', files: '-' }
  const answer = { turn: 'helpers/1.jsonl', code: 0 }
  const seam: { tap?: HelperTap | null } = {}
  const absent: typeof seam = {}
  const use = (tap: HelperTap | null) => Object.assign(seam, { tap })
  const { player, dir, home } = replay(
    t,
    [
      { seam: 'helper', request, answer, at: 0, took: 60_000 },
      post('a', { body: '' }, 10, 70_000),
    ] as Parameters<typeof replay>[1],
    {
      head: {
        seams: { 'helper:claude-code': { real: true, why: 'not on this Mac: nothing to record' } },
      },
      seams: {
        helpers: [
          { helper: 'codex', bin: null, use },
          {
            helper: 'claude-code',
            bin: '/bin/claude',
            use: (tap) => Object.assign(absent, { tap }),
          },
        ],
      },
    },
  )
  assert.equal(absent.tap?.bin, '')
  writeTurn(dir, answer.turn, {
    head: {
      helper: 'codex',
      request,
      key: '',
      at: 0,
      took: 60_000,
      code: 0,
      after: { changed: {}, gone: [] },
    },
    events: [
      [1_000, 'out', 'one'],
      [60_000, 'out', 'two'],
    ],
  })
  const { bin = '', onLine } = seam.tap ?? {}
  const log: string[] = []
  const note = (what: string) => log.push(`${what} ${Math.floor((Clock.now() - START) / 10_000)}`)
  const later: Promise<unknown>[] = []

  const run = execFile(bin, ['app-server'], { cwd: home })
  run.stdin?.end()
  for await (const line of createInterface({ input: run.stdout ?? assert.fail() })) {
    onLine?.(line, { helper: 'codex', folder: home })
    note(line)
    if (line === 'one') later.push(ask(player, 'a').then(() => log.push('a')))
  }
  await Promise.all(later)
  assert.deepEqual(log, ['one 0', 'two 6', 'a'])

  const strange = execFile(bin, ['app-server', '--fast'], { cwd: home })
  strange.stdin?.end()
  await once(strange, 'close')
  const { misses, unplayed } = player.stop({ quiet: true })
  assert.match(misses[0]?.message ?? '', /^Not in the recording \(helper\): .* at args\[1\]/)
  assert.deepEqual({ unplayed, isThere: existsSync(bin) }, { unplayed: [], isThere: false })
})
