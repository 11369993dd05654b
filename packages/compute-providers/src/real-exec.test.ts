import assert from 'node:assert/strict'
import { test } from 'node:test'
import { lastWords } from './last-words.ts'
import { realExec } from './real-exec.ts'

const node = (script: string, options = {}) => realExec(process.execPath, ['-e', script], options)

test('lines are told whole, however they come', async () => {
  const lines: string[] = []
  const { code, stdout } = await node(
    `const say = (text) => new Promise((done) => process.stdout.write(text, () => setTimeout(done, 50)))
     await say('pul'); await say('ling\\r'); await say('\\n\\n10 %\\r20 %'); process.exitCode = 3`,
    { onLine: (line: string) => lines.push(line) },
  )
  assert.deepEqual(lines, ['pulling', '10 %', '20 %'])
  assert.deepEqual({ code, stdout }, { code: 3, stdout: 'pulling\r\n\n10 %\r20 %' })
})

test('a program gets what it is given, and none of the engine’s own keys', async () => {
  process.env.TESSARY_TOKEN = 'opensesame'
  const env = { TESSARY_DEVICE_NAME: 'Build box' }
  const { stdout } = await node('console.log(Object.keys(process.env).join())', { env })
  assert.match(stdout, /TESSARY_DEVICE_NAME/)
  assert.doesNotMatch(stdout, /TESSARY_TOKEN/)
})

test('a program that isn’t there is code 127', async () => {
  const { code, stderr } = await realExec('no-such-program', [])
  assert.equal(code, 127)
  assert.match(stderr, /ENOENT/)
  assert.equal((await realExec('a\0b', [])).code, 127)
})

test('a program is ended by its limit, and what it left behind isn’t waited for', async () => {
  const script = `const { spawn } = require('node:child_process')
    console.log(spawn('sleep', ['60'], { stdio: 'inherit' }).pid); setInterval(() => {}, 1000)`
  const start = performance.now()
  const { code, stdout } = await node(script, { timeout: 1000 })
  process.kill(Number(stdout))
  assert.equal(code, 1)
  assert.ok(performance.now() - start < 30_000)
})

test('output without end takes neither the memory nor the time of whoever runs it', async () => {
  const lines: string[] = []
  const { code, stdout } = await node(
    `const much = 'a'.repeat(30_000_000); process.stdout.write(much + '\\nthe end')`,
    { onLine: (line: string) => lines.push(line) },
  )
  assert.equal(code, 0)
  assert.ok(stdout.length < 20_000_000 && stdout.endsWith('\nthe end'))
  assert.ok(lines.every((line) => line.length < 1_000_000))
  assert.equal(lines.at(-1), 'the end')
})

for (const [stderr, words, why] of [
  ['Error: no\nUnable to find it\n', 'Unable to find it', 'the last line'],
  [
    "docker: Error response from daemon: port is taken.\n\nRun 'docker run --help' for more information\n",
    'docker: Error response from daemon: port is taken.',
    'not the advice below it',
  ],
  [
    'Error response from daemon: port is taken\nError: failed to start containers: a\n',
    'Error response from daemon: port is taken',
    'not that it failed',
  ],
  ['time="2027-01-01" level=fatal msg="no \\"vz\\" here"\n', 'no "vz" here', 'a log’s message'],
  ['', 'it ended with 1 and no word', 'nothing at all'],
] as const) {
  test(`the last words are ${why}`, () =>
    assert.equal(lastWords({ code: 1, stdout: '', stderr }), words))
}
