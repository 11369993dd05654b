import assert from 'node:assert/strict'
import { Readable } from 'node:stream'
import { test } from 'node:test'
import { keepLast, logOutput } from './child-output.ts'

const lines = Array.from({ length: 1000 }, (_, n) => `${n}`)

test('a child that prints a lot is logged in part, and counted', async () => {
  const log: string[] = []
  const output = Readable.from(
    [lines.slice(0, 200), lines.slice(200)].map((part) => part.join('\n')),
  )
  await logOutput(output, (line) => log.push(line))
  assert.deepEqual(log, [...lines.slice(0, 300), '700 more lines in a minute'])
})

test('the last lines of a child’s errors are kept', async () => {
  const errorLines = ['before']
  await keepLast(Readable.from([lines.join('\n\n'), ' last\n']), errorLines)
  assert.deepEqual(errorLines, [...lines.slice(-19), 'last'])
})
