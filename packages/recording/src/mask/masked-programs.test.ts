import assert from 'node:assert/strict'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { exec, spawn } from '#packages/engine'
import { fileIn } from './file-in.ts'
import { Mask } from './mask.ts'
import { maskedBench } from './masked-bench.ts'
import { maskedPrograms } from './masked-programs.ts'

const mask = new Mask({
  rows: [
    { kind: 'value', real: ['harbor'], demo: ['mira'] },
    { kind: 'word', real: ['moonshot'], demo: ['project'] },
  ],
})

test('programs get real values and print demo ones', async () => {
  const programs = maskedPrograms({ exec, spawn }, mask)
  const script = 'test "$1$(cat)" = harborharbor && echo its harbor'
  const args = ['-c', script, 'sh', 'mira']
  const result = await programs.exec('sh', args, { input: 'mira' })
  assert.deepEqual(result, { code: 0, out: 'its mira\n', err: '' })

  const lines: unknown[] = []
  const program = programs.spawn('sh', args, { input: 'mira', lines: '\n' })
  program.onLine((...line) => lines.push(line))
  assert.equal((await program.done).code, 0)
  assert.deepEqual(lines, [['its mira', false]])
})

for (const [why, sends, shown] of [
  ['unchanged', (args: string[]) => args, ['api', 'mira']],
  ['one changed', () => ['api', 'user:harbor'], ['api', 'user:mira']],
  ['its own words stay', () => ['api', 'the moonshot'], ['api', 'the moonshot']],
  ['one more', (args: string[]) => [...args, 'harbor'], ['api', 'mira', 'mira']],
] as const) {
  test(`what a program would be asked, in demo values: ${why}`, () => {
    const { asks } = maskedPrograms({ exec, spawn, asks: (_, args) => sends(args) }, mask)
    assert.deepEqual(asks('gh', ['api', 'mira']), shown)
  })
}

test('the Lab tells its runs in demo values', async () => {
  const lines: string[] = []
  const bench = maskedBench(
    {
      file: async () => undefined,
      snippet: async (_, code, { onLine }) => {
        onLine?.('harbor', false)
        return { code, by: 'harbor' }
      },
    },
    mask,
  )
  const result = await bench.snippet('e', '1', { onLine: (line) => lines.push(line) })
  assert.deepEqual([result, lines], [{ code: '1', by: 'mira' }, ['mira']])
})

test('a file’s words become demo ones, its bytes stay', () => {
  const folder = mkdtempSync(join(tmpdir(), 'mask-'))
  const file = join(folder, 'a')
  for (const [real, demo] of [
    [Buffer.from('to harbor'), Buffer.from('to mira')],
    [Buffer.from('\xffharbor', 'latin1'), Buffer.from('\xffharbor', 'latin1')],
  ] as const) {
    writeFileSync(file, real)
    fileIn(file, mask)
    assert.deepEqual(readFileSync(file), demo)
  }
  fileIn(join(folder, 'none'), mask)
  rmSync(folder, { recursive: true })
})
