import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fixOf } from './fix-of.ts'

const LOOK = 'Open the program and look at “r”, then ask again.'
const LOGS = 'Open it in Logs for the details, then ask again.'
const PICK = 'Pick one in Settings › Models, then ask again.'

for (const [reason, node, line, fix] of [
  [
    'no text model is chosen: pick one in Models',
    'r',
    'No model is chosen to write for automations.',
    PICK,
  ],
  ['the run was stopped ', undefined, 'It was stopped.', 'Run it again when you want it.'],
  [
    'there is no function a.b',
    'r',
    'There is no function a.b.',
    'Open the program and change “r” to call a function that is there.',
  ],
  [
    'this month’s Spending limit was reached\nmore',
    'r',
    'This month’s Spending limit was reached.',
    'Raise your monthly spending in Settings › Spending, or wait for next month.',
  ],
  [
    'GitHub isn’t connected. Connect it in Settings › Accounts.',
    'r',
    'GitHub isn’t connected.',
    'Connect it in Settings › Accounts.',
  ],
  ['it failed. Then it went on', 'r', 'It failed. Then it went on.', LOOK],
  [
    'the script stopped with an error:\nTraceback:\n  File "a.py"\nValueError: no such column: price',
    'r',
    'The script stopped with an error: ValueError: no such column: price.',
    LOOK,
  ],
  ['it threw: no', 'r', 'It threw: no.', LOOK],
  ['github.get_issue gave nothing', undefined, 'github.get_issue gave nothing.', LOGS],
] as const) {
  test(`the words for “${reason.trim()}”`, () => {
    assert.deepEqual(fixOf(reason, node), { line, fix })
  })
}
