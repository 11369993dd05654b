import assert from 'node:assert/strict'
import { test } from 'node:test'
import { checkLineOf } from './check-line-of.ts'

const failed = { id: 'page', state: 'failed', reason: 'Not found.\nat line 3' }

for (const [run, line] of [
  [
    { state: 'done', line: 'Ran it once: it would change nothing.' },
    'Ran it once: it would change nothing · $0.00',
  ],
  [{ state: 'done', held: [{ kind: 'keep' }] }, 'Tried: 1 held · $0.00'],
  [{ state: 'done', held: [] }, 'Tried: nothing · $0.00'],
  [{ state: 'failed', nodes: [failed] }, 'Tried: it failed at page: Not found · $0.00'],
  [{ state: 'stopped' }, 'Tried: it was stopped: it stopped short · $0.00'],
] as const) {
  test(`a try in one line: ${line}`, () => {
    const parts = (held: readonly unknown[]) => ['', held.length > 0 ? `${held.length} held` : '']
    const words = { head: 'Tried', parts, nothing: 'nothing' }
    assert.equal(checkLineOf({ cost: 0, ...run } as Parameters<typeof checkLineOf>[0], words), line)
  })
}
