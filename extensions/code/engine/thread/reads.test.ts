import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { FileDiff } from '#packages/diffs'
import type { SessionItem, SessionView, StepItem } from '../types.ts'
import { cutDiff } from './cuts.ts'
import { readOf, stepOf } from './reads.ts'

const step: StepItem = { kind: 'step', id: '1:a', at: 1, tool: 'Bash', target: '', state: 'done' }
const said: SessionItem = { kind: 'said', at: 1, text: 'Hi' }

function viewOf(...items: SessionItem[]) {
  return { id: 'code-1', items } as SessionView
}

function diffOf(...hunks: string[]): FileDiff {
  const lines = hunks.map((marks) => ({ a: 1, b: 1, lines: [...marks] }))
  return { path: 'a.ts', kind: 'changed', added: 9, removed: 9, hunks: lines }
}

test('a read gives the items from a position on, and from where they may change', () => {
  const view = viewOf(said, { kind: 'me', at: 1, text: 'Wait', unread: true }, said)
  const placesOf = (after?: number) => {
    const { start, settled, count, items } = readOf(view, after)
    return { start, settled, count, items: items.length }
  }
  assert.deepEqual(placesOf(), { start: 0, settled: 1, count: 3, items: 3 })
  assert.deepEqual(placesOf(9), { start: 3, settled: 1, count: 3, items: 0 })
  assert.equal(readOf(viewOf(said)).settled, 1)
})

test('a read cuts long steps, which can be read whole', () => {
  const long: StepItem = { ...step, id: '1:b', output: 'a'.repeat(200) + 'b'.repeat(500) }
  const view = viewOf({ ...step, output: 'short', diff: [diffOf('+-')] }, long)
  const [first, second] = readOf(view).items
  assert.equal(first, view.items[0])
  const output = `${'a'.repeat(150)}\n…\n${'b'.repeat(450)}`
  assert.deepEqual(second, { ...long, output, cut: true })
  assert.equal(stepOf(view, '1:b'), long)
  assert.equal(stepOf(null, '1:b'), null)
})

for (const [hunks, most, kept, cut] of [
  [[' +- ', ' + '], 3, [' +- ', ' + '], undefined],
  [[' +- ', ' -+ ', ' + '], 3, [' +- ', ' -'], 5],
  [[' +- ', ' + '], 2, [' +- '], 3],
] as const) {
  test(`of the hunks “${hunks.join('”, “')}” ${most} changed lines are kept`, () => {
    const diff = cutDiff(diffOf(...hunks), most)
    assert.deepEqual(
      { kept: diff.hunks.map(({ lines }) => lines.join('')), cut: diff.cut },
      { kept, cut },
    )
  })
}
