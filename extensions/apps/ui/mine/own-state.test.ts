import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { MineView } from '../../engine/types/mine.ts'
import { stateOf } from './own-state.ts'

for (const [own, words, why] of [
  [{ reads: false }, 'Starting', 'nothing is read yet as the engine starts'],
  [{ reads: false, broken: 'Unexpected token' }, 'Doesn’t read', 'it was read, in vain'],
  [{ reads: true }, 'Stopped', 'it ended by itself'],
  [{ reads: false, on: false }, 'Off', 'the person’s word comes first'],
] as const) {
  test(`one of the person’s own is “${words}”: ${why}`, () => {
    const view = { on: true, state: 'local', running: 'stopped', ...own } as MineView
    assert.equal(stateOf(view).words, words)
  })
}
