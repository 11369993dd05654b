import assert from 'node:assert/strict'
import { execFileSync } from 'node:child_process'
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, type TestContext, test } from 'node:test'
import { pathToFileURL } from 'node:url'
import { Ids } from '#packages/store/light.ts'
import { digest } from '../normal/digest.ts'
import type { FetchCall, FlowHead } from '../types/index.ts'
import { binScript } from './bin-script.ts'
import { emptyFolder } from './empty-folder.ts'
import { readCalls, readFlow, readTurn, writeCalls, writeFlow } from './flow-files.ts'
import { helperRequest } from './helper-request.ts'
import { hotFiles } from './hot.ts'
import { keep, keptBytes } from './keep.ts'
import { ownFolder } from './own-folder.ts'
import { originOf, pollAnswer, pollId } from './polls.ts'
import { ReplayClock } from './replay-clock.ts'
import { seal, verify } from './seal.ts'
import { seededIds } from './seeded-ids.ts'

const HEAD: FlowHead = {
  flow: 'demo',
  started: 1,
  ended: 2,
  clock: 1,
  ids: 'demo',
  seams: {},
  mask: null,
  cost: {},
  calls: 0,
  hot: null,
}

function scratch(t: TestContext): string {
  const dir = mkdtempSync(join(tmpdir(), 'flow-'))
  t.after(() => rmSync(dir, { recursive: true }))
  return dir
}

for (const [what, change, differs] of [
  [
    'another layout',
    (dir) => writeFileSync(join(dir, 'flow.json'), JSON.stringify(readFlow(dir))),
    {},
  ],
  ['an empty folder', (dir) => mkdirSync(join(dir, 'more')), {}],
  [
    'one value of its head',
    (dir) => writeFlow(dir, { ...readFlow(dir), ended: 3 }),
    { changed: ['flow.json'] },
  ],
  [
    'a file that is added',
    (dir) => writeFileSync(join(dir, 'home-end.zip'), ''),
    { added: ['home-end.zip'] },
  ],
  ['a file that is gone', (dir) => rmSync(join(dir, 'calls.jsonl')), { missing: ['calls.jsonl'] }],
  ['a head without a seal', (dir) => writeFlow(dir, HEAD), { missing: ['(the seal)'] }],
  [
    'files and hash written anew by hand',
    (dir) =>
      writeFlow(dir, { ...readFlow(dir), seal: { files: seal(dir).files, hash: digest('') } }),
    { ok: false },
  ],
] as [string, (dir: string) => void, object][]) {
  test(`the seal and ${what}`, (t) => {
    const dir = scratch(t)
    writeFlow(dir, HEAD)
    writeCalls(dir, [])
    keep(dir, 'a body')
    seal(dir)
    change(dir)
    const none = { changed: [], added: [], missing: [] }
    assert.deepEqual(verify(dir), { ok: Object.keys(differs).length === 0, ...none, ...differs })
  })
}

for (const [what, path, refused] of [
  ['an older recording', `files/${digest('')}`, undefined],
  ['a letter', 'letter.txt', 'letter.txt'],
  ['somebody’s own files', 'files/letter.txt', 'files/letter.txt'],
] as const) {
  test(`recording into a folder with ${what}`, (t) => {
    const dir = scratch(t)
    mkdirSync(join(dir, 'files'))
    writeFlow(dir, HEAD)
    writeFileSync(join(dir, path), '')
    if (refused) assert.throws(() => emptyFolder(dir), new RegExp(refused))
    else emptyFolder(dir)
    assert.equal(existsSync(join(dir, path)), refused !== undefined)
    assert.equal(readdirSync(dir).length > 0, refused !== undefined)
  })
}

test('names in a recording lead nowhere else', (t) => {
  const dir = scratch(t)
  assert.equal(keptBytes(dir, keep(dir, 'ä')).toString(), 'ä')
  assert.throws(() => keptBytes(dir, '../flow.json'), /No kept file/)
  assert.throws(() => readTurn(dir, 'helpers/../../a.jsonl'), /No run of a helper/)
  assert.deepEqual(readCalls(dir), [])
  writeFileSync(join(dir, 'flow.json'), '{"seal":{"files":{},"hash":""}}')
  symlinkSync('/dev/zero', join(dir, 'home-end.zip'))
  assert.throws(() => verify(dir), /home-end\.zip is no file/)
})

test('what a killed engine left of its helpers goes with the next start', (t) => {
  const NONE = 99_999_999
  const [left, another] = [NONE, process.ppid].map((pid) =>
    mkdtempSync(join(tmpdir(), `tessary-recording-${pid}-`)),
  ) as [string, string]
  const own = ownFolder('recording')
  t.after(() => {
    for (const folder of [another, own]) rmSync(folder, { recursive: true })
  })
  assert.deepEqual([left, another, own].map(existsSync), [false, true, true])
})

test('calls are read as they were written, however long', (t) => {
  const dir = scratch(t)
  const calls = ['', 'ä'.repeat(400_001), '\n\u2028'].map(
    (body, n) => ({ n, seam: 'fetch', request: { body } }) as FetchCall,
  )
  writeCalls(dir, calls)
  assert.deepEqual(readCalls(dir), calls)
})

test('a seed gives the same ids, each count of bytes from its own stream', () => {
  after(() => Ids.use(null))
  Ids.use(seededIds('demo'))
  const ids = [Ids.uuid(), Ids.chance() < 1, Ids.uuid()]
  const uuids = ['8c8805c9-f231-4ab1-b609-722b388114b1', 'f811b7ab-4bb4-4b2d-a73d-40f8d8753105']
  assert.deepEqual(ids, [uuids[0], true, uuids[1]])
})

test('a replay’s clock gives whole milliseconds and never goes back', () => {
  const clock = new ReplayClock(1_800_000_000_000.4)
  clock.jump(999.6)
  clock.jump(-5)
  const now = clock.now()
  assert.ok(Number.isInteger(now) && now >= 1_800_000_001_000 && now < 1_800_000_002_000)
})

test('a look at a task is answered by the time since it began', () => {
  const task = '8c8805c9-f231-4ab1-b609-722b388114b1'
  const look = { taskType: 'getResponse', taskUUID: task }
  const request = { method: 'POST', host: 'api.runware.ai', path: '/v1', body: [look] }
  assert.equal(pollId('fetch', request), task)
  assert.equal(pollId('fetch', { ...request, body: [look, { taskType: 'ping' }] }), undefined)
  assert.equal(pollId('fetch', { ...request, body: [] }), undefined)

  const call = (at: number, body: unknown, poll?: object) =>
    ({ seam: 'fetch', at, request: { ...request, body }, poll }) as FetchCall
  const calls = [call(5, [{ taskUUID: task }]), call(9, [look], {}), call(7, []), call(20, [look])]
  assert.equal(originOf(calls, task, 10), calls[0])

  const polls = [5000, 0, 2000].map((since) => ({ poll: { id: task, since, from: 0 } }))
  const answers = [3000, 5000, -1].map((played) => pollAnswer(polls, played).poll.since)
  assert.deepEqual(answers, [2000, 5000, 0])
})

test('a helper’s request is the same whatever its repository holds', () => {
  const files = { a: '1', '.git/HEAD': '2', 'b/.git/HEAD': '3' }
  const request = helperRequest('codex', ['-C', '/h/me/a'], '/h/me/a', files, '/h/me')
  assert.deepEqual(request, {
    helper: 'codex',
    args: ['-C', '<home>/a'],
    folder: '<home>/a',
    files: digest('{"a":"1"}'),
  })
  assert.equal(helperRequest('codex', [], '', undefined, '').files, '-')
})

test('a wrapper script hands every argument on, whatever stands in it', (t) => {
  const dir = scratch(t)
  const program = join(dir, 'it’s a program.js')
  writeFileSync(program, 'console.log(JSON.stringify(process.argv.slice(2)))')
  process.env.TESSARY_RECORDING_HELPER_BIN = program
  t.after(() => delete process.env.TESSARY_RECORDING_HELPER_BIN)
  const script = join(dir, 'script.sh')
  writeFileSync(script, binScript('play', "/a '$x' b.json"), { mode: 0o755 })
  const args = ['-p', 'two words', "it's", '']
  const heard = JSON.parse(execFileSync(script, args, { encoding: 'utf8' }))
  assert.deepEqual(heard, ['play', "/a '$x' b.json", ...args])
})

test('hot files are the app’s own sources that ran', (t) => {
  const dir = scratch(t)
  const script = (path: string, count = 1) => ({
    url: pathToFileURL(join(dir, path)).href,
    functions: [{ ranges: [{ count }] }],
  })
  const result = [
    script('packages/os/b.ts'),
    script('core/chat/a.ts'),
    script('core/chat/never.ts', 0),
    script('packages/recording/src/index.ts'),
    script('packages/os/node_modules/x/a.js'),
    script('packages/os/a.test.ts'),
    script('extensions/lab/fixtures/a.ts'),
    script('../elsewhere/packages/a.ts'),
    { url: 'node:fs', functions: [] },
  ]
  writeFileSync(join(dir, '1.json'), JSON.stringify({ result }))
  writeFileSync(join(dir, '2.json'), '{"resu')
  assert.deepEqual(hotFiles(dir, dir), ['core/chat/a.ts', 'packages/os/b.ts'])
})
