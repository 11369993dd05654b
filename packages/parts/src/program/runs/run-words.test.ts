import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ShownRun } from '../types.ts'
import { lineOfRun } from './run-words.ts'

const RUN: ShownRun = {
  id: 'run-1',
  revision: 1,
  check: false,
  trial: false,
  by: 'schedule',
  start: 'on Tom’s message',
  items: 1,
  at: 0,
  finished: 1,
  ms: 1,
  state: 'done',
  cost: 0,
  result: null,
}
const failed = { node: null, line: 'Slack didn’t answer.', fix: 'Run it again.' }

for (const [line, run] of [
  ['Ran on Tom’s message', {}],
  ['On Tom’s message: Two orders', { result: { shape: 'text', text: 'Two orders\nof tea' } }],
  ['On Tom’s message: Slack didn’t answer.', { state: 'failed', failed, told: ['Tea'] }],
  ['By your press: Tea', { start: undefined, by: 'you', told: ['Tea'] }],
  ['Ran', { start: undefined, by: 'event' }],
  ['Asking a model', { state: 'running', now: 'Asking a model' }],
  ['It would change nothing · $0.00', { check: true, line: 'It would change nothing · $0.00' }],
] satisfies [string, Partial<ShownRun>][]) {
  test(`a run in a line: ${line}`, () => assert.equal(lineOfRun({ ...RUN, ...run }), line))
}
