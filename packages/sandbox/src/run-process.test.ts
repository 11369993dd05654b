import assert from 'node:assert/strict'
import { tmpdir } from 'node:os'
import { test } from 'node:test'
import { runningProcesses } from '#packages/os'
import { runProcess } from './run-process.ts'
import type { RunOptions } from './types.ts'

/** Runs a shell’s line. */
function sh(line: string, options: Partial<RunOptions> = {}) {
  return runProcess('/bin/sh', ['-c', line], {
    cwd: tmpdir(),
    env: { PATH: process.env.PATH },
    timeoutMs: 20_000,
    ...options,
  })
}

const runs = async (pid: string) =>
  (await runningProcesses()).some((running) => running.pid === Number(pid))

test('a program gets its input and answers with its code, output and lines', async () => {
  const lines: string[] = []
  const result = await sh('cat; echo lost >&2; printf "one\\n\\ntwo\\nlast"; exit 3', {
    stdin: 'typed ’\n',
    onLine: (line) => lines.push(line),
  })
  assert.deepEqual(
    { ...result, secs: 0 },
    {
      code: 3,
      out: 'typed ’\none\n\ntwo\nlast',
      err: 'lost\n',
      timedOut: false,
      stopped: false,
      secs: 0,
    },
  )
  assert.deepEqual(lines, ['typed ’', 'one', '', 'two'])
})

test('a hearer that fails ends nothing, nor does a limit of a month', async (t) => {
  const failures = t.mock.method(console, 'error', () => {})
  const month = 31 * 24 * 60 * 60_000
  const onLine = () => {
    throw new Error('no such line')
  }
  const { code, out } = await sh('echo one; sleep 0.1; echo two', { onLine, timeoutMs: month })
  assert.deepEqual({ code, out }, { code: 0, out: 'one\ntwo\n' })
  assert.equal(failures.mock.callCount(), 1)
})

test('output is bounded, a line without end too', async () => {
  const lines: string[] = []
  const long = `${process.execPath} -e 'process.stdout.write("é".repeat(3e6) + "\\nnext\\n")'`
  const { out } = await sh(long, { onLine: (line) => lines.push(line) })
  assert.ok(out.length >= 1_000_000 && out.length < 1_200_000, `${out.length}`)
  assert.equal(/^é+$/.test(out), true, 'characters cut by a chunk are put together')
  assert.deepEqual([lines[0]?.length, lines[1]], [1_000_000, 'next'])
})

test('the time limit and a stop end the program with its children', async () => {
  const late = await sh('sleep 60 & echo $!; wait', { timeoutMs: 300 })
  assert.deepEqual(
    { code: late.code, timedOut: late.timedOut, stopped: late.stopped },
    { code: null, timedOut: true, stopped: false },
  )
  assert.ok(late.secs >= 0.25 && late.secs < 5, `${late.secs}`)

  const stop = new AbortController()
  const stopped = await sh('sleep 60 & echo $!; wait', {
    signal: stop.signal,
    onLine: () => stop.abort(),
  })
  assert.deepEqual(
    { code: stopped.code, timedOut: stopped.timedOut, stopped: stopped.stopped },
    { code: null, timedOut: false, stopped: true },
  )
  assert.deepEqual([await runs(late.out), await runs(stopped.out)], [false, false])

  const before = await sh('echo never', { signal: AbortSignal.abort() })
  assert.deepEqual(
    { code: before.code, stopped: before.stopped, out: before.out },
    { code: null, stopped: true, out: '' },
  )
})

test('a child that holds the output open delays the answer to the time limit at most', async () => {
  const result = await sh('setsid sleep 2 & echo done', { timeoutMs: 500 })
  assert.deepEqual(
    { code: result.code, out: result.out, timedOut: result.timedOut },
    { code: 0, out: 'done\n', timedOut: false },
  )
  assert.ok(result.secs < 1.5, `${result.secs}`)
})

test('what a program leaves running ends with it, where that is asked', async () => {
  const { code, out, secs } = await sh('sleep 60 & echo $!', { endsAll: true })
  assert.deepEqual({ code, left: await runs(out) }, { code: 0, left: false })
  assert.ok(secs < 30, `${secs}`)
})

test('what can’t start or doesn’t read its input still answers', async () => {
  const options = { cwd: tmpdir(), env: {}, timeoutMs: 5000 }
  for (const [program, args] of [
    ['/no/such/program', []],
    ['/bin/true', ['a\0b']],
  ] as const) {
    const result = await runProcess(program, [...args], options)
    assert.equal(result.code, null)
    assert.notEqual(result.err, '')
  }
  assert.equal((await sh('exit 0', { stdin: 'x'.repeat(1_000_000) })).code, 0)
})
