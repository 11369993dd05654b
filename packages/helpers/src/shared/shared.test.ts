import assert from 'node:assert/strict'
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { test } from 'node:test'
import { endLeftOver, isHelper } from './left-over.ts'
import { lineSplitter, terminalLines } from './lines.ts'

test('lines come whole, however the output is cut', () => {
  const lines: string[] = []
  const { take, end } = lineSplitter((line) => lines.push(line))
  for (const byte of Buffer.from('“Grüße”\r\n\n{"a":1}\nrest')) take(Buffer.from([byte]))
  end()
  assert.deepEqual(lines, ['“Grüße”', '', '{"a":1}', 'rest'])
})

test('a line that doesn’t end is dropped before it fills the memory', () => {
  const lines: number[] = []
  const { take } = lineSplitter(({ length }) => lines.push(length))
  const piece = Buffer.alloc(2 ** 24, 'x')
  for (let pieces = 0; pieces < 9; pieces++) take(piece)
  take(Buffer.from('x\nnext\n'))
  assert.deepEqual(lines, [4])
})

test('a sign-in’s prompt is told at once, and colours are not', () => {
  const lines: string[] = []
  const { take, end } = terminalLines((line) => lines.push(line), { prompts: true })
  const pieces = [
    '\x1b[1',
    'mOpen https:',
    '//a.example?',
    'b=1\r',
    '\n 10%\r 20%\rPaste the code > ',
  ]
  for (const piece of [...pieces, 'Thanks']) take(Buffer.from(piece))
  assert.deepEqual(lines, ['Open https://a.example?b=1', '10%', '20%', 'Paste the code >'])
  take(Buffer.from('!'.repeat(20_000)))
  end()
  assert.equal(lines.at(-1)?.length, 10_000)
})

const CLAUDE = '-p --output-format stream-json --verbose --permission-prompt-tool stdio'

for (const [command, helper, is] of [
  [`/home/ada/.local/bin/claude ${CLAUDE}`, 'claude-code', true],
  [`node /opt/claude/cli.js ${CLAUDE}`, 'claude-code', true],
  ['/usr/bin/claude', 'claude-code', false],
  [`vim ${CLAUDE}`, 'claude-code', false],
  ['/usr/bin/codex app-server -c a=1', 'codex', true],
  ['/usr/bin/codex my-app-server', 'codex', false],
] as const) {
  test(`${command.slice(0, 30)}… is ${is ? '' : 'not '}a turn of ${helper}`, () => {
    assert.equal(isHelper(command, helper), is)
  })
}

test('only a helper that was left over is ended', async () => {
  const wait = ['-e', 'setInterval(() => {}, 1000)', 'codex']
  const start = (...words: string[]) => spawn(process.execPath, [...wait, ...words])
  const [helper, other] = [start('app-server'), start('something else')]
  await Promise.all([once(helper, 'spawn'), once(other, 'spawn')])
  const ended = once(helper, 'exit')
  assert.equal(await endLeftOver(helper.pid ?? 0, 'codex'), true)
  assert.deepEqual(await ended, [null, 'SIGTERM'])
  assert.equal(await endLeftOver(other.pid ?? 0, 'codex'), false)
  assert.equal(other.exitCode, null)
  other.kill()
})
