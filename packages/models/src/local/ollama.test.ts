import assert from 'node:assert/strict'
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import type { PullProgress } from '../core/types.ts'
import { which } from '../core/which.ts'
import { ollama } from './ollama.ts'
import { parseOllama, pullingOf } from './ollama-output.ts'

const LIST = `NAME               ID              SIZE      MODIFIED
llama3.2:latest    a80c4f17acd5    2.0 GB    4 weeks ago
qwen2.5:0.5b       a8b0c5157701    397 MB    2 days ago
remote:cloud       88d2bcf8a1b0    -         3 hours ago
`

/** Puts a program on the PATH that does as Ollama’s command line. */
function withProgram(t: TestContext, script: string) {
  const folder = mkdtempSync(join(tmpdir(), 'ollama-'))
  const path = process.env.PATH
  const program = join(folder, 'ollama')
  writeFileSync(program, `#!/bin/sh\n${script}`)
  chmodSync(program, 0o755)
  process.env.PATH = [folder, path].join(delimiter)
  t.after(() => {
    process.env.PATH = path
    rmSync(folder, { recursive: true })
  })
  return { folder, program }
}

test('the models that Ollama lists, and whether they fit', () => {
  const llama = {
    name: 'llama3.2:latest',
    id: 'a80c4f17acd5',
    bytes: 2_000_000_000,
    size: '2.0 GB',
    modified: '4 weeks ago',
    fits: true,
  }
  const [first, second, ...others] = parseOllama(LIST, 2_666_666_667)
  assert.deepEqual(
    { first, bytes: second?.bytes, others },
    { first: llama, bytes: 397_000_000, others: [] },
  )
  assert.equal(parseOllama(LIST, 2_666_666_666)[0]?.fits, false)
  assert.deepEqual(parseOllama('NAME  ID  SIZE  MODIFIED\n', 1), [])
})

for (const [chunk, progress] of [
  [
    '\u001b[?25lpulling dde5aa3fc5ff:   4% ▕█  ▏  80 MB/2.0 GB  40 MB/s  47s\u001b[K\u001b[1G\rpulling dde5aa3fc5ff:  12% ▕██ ▏ 240 MB/2.0 GB  40 MB/s  43s',
    { percent: 12, done: '240 MB', total: '2.0 GB' },
  ],
  ['writing manifest\nsuccess\n', { percent: 100 }],
  ['pulling manifest\n', undefined],
] as const) {
  test(`the progress in ${JSON.stringify(chunk.slice(-30))}`, () => {
    const { line, ...found }: Partial<PullProgress> = pullingOf(chunk) ?? {}
    assert.deepEqual(found, progress ?? {})
    assert.equal(
      line,
      progress &&
        chunk
          .trim()
          .split(/[\r\n]/)
          .at(-1),
    )
  })
}

test('the command line answers, and its failures are told', async (t) => {
  const { folder } = withProgram(
    t,
    `case "$1 $2" in
      "list ") cat <<'END'\n${LIST}END\n;;
      "pull good") echo 'pulling 1:  50% 1 MB/2 MB'; sleep 0.05; echo success >&2;;
      "pull bad") echo 'pulling manifest'; echo 'Error: file does not exist' >&2; echo bye; exit 1;;
      "pull silent") exit 3;;
      "rm bad") echo "Error: model 'bad' not found" >&2; exit 1;;
      "pull "* | "rm "*) echo "$2" >> ${'"$0.did"'};;
      *) test "$1" = --version;;
    esac`,
  )
  const local = ollama()
  assert.equal(await local.installed(), true)
  assert.equal((await local.has('llama3.2'))?.name, 'llama3.2:latest')
  assert.equal(await local.has('llama'), undefined)

  const heard: number[] = []
  await local.pull('good', { onProgress: ({ percent }) => heard.push(percent) })
  assert.deepEqual(heard, [50, 100])
  await assert.rejects(local.pull('bad'), { message: 'Error: file does not exist' })
  await assert.rejects(local.pull('silent'), { message: 'ollama pull ended with 3' })
  await assert.rejects(local.remove('bad'), { message: "Error: model 'bad' not found" })
  for (const refused of [local.pull('--insecure'), local.remove('-h')]) {
    await assert.rejects(refused, { status: 400 })
  }
  assert.equal(existsSync(join(folder, 'ollama.did')), false, 'an option was handed on as a name')
})

test('Ollama hears none of the engine’s keys', async (t) => {
  const { program } = withProgram(t, 'echo "$ACME_API_KEY$HOME" >> "$0.heard"; exit 0')
  process.env.ACME_API_KEY = 'sk-secret '
  t.after(() => delete process.env.ACME_API_KEY)
  const local = ollama()
  await Promise.all([local.list(), local.pull('x')])
  const { HOME } = process.env
  assert.equal(readFileSync(`${program}.heard`, 'utf8'), `${HOME}\n${HOME}\n`)
})

test('a stopped pull ends the program and is never a good end', async (t) => {
  withProgram(
    t,
    "trap 'exit 0' TERM; echo 'pulling 1:  50% 1 MB/2 MB'; while :; do sleep 0.02; done",
  )
  const stop = new AbortController()
  const pulling = ollama().pull('big', { signal: stop.signal, onProgress: () => stop.abort() })
  await assert.rejects(pulling, { message: 'stopped' })
})

test('without Ollama there is no list, and a pull says why', async (t) => {
  const { program } = withProgram(t, 'exit 1')
  const local = ollama()
  assert.deepEqual(
    [await local.installed(), await local.list(), await local.has('x')],
    [false, undefined, undefined],
  )
  chmodSync(program, 0o644)
  const path = process.env.PATH
  process.env.PATH = path?.split(delimiter)[0]
  await assert.rejects(local.pull('x'), /ENOENT|EACCES/)
})

test('which finds the first name that this process may run', (t) => {
  const { folder, program } = withProgram(t, '')
  const early = join(folder, 'early')
  mkdirSync(join(early, 'ollama'), { recursive: true })
  writeFileSync(join(early, 'lms'), '')
  process.env.PATH = [early, '', process.env.PATH].join(delimiter)
  assert.equal(which(['lms', 'ollama', 'sh']), program)
  assert.equal(which(['sh', 'ollama'])?.endsWith('/sh'), true)
  assert.equal(which(['no-such-program-here']), undefined)
})
