import assert from 'node:assert/strict'
import { test } from 'node:test'
import { scopeAt, titleOf } from './scopes.ts'

test('a day that its month lacks is called as the one whose runs are listed', () => {
  const titles = ['2026-02-30', '2026-03-02'].map((word) => {
    const scope = scopeAt(word)
    return scope && titleOf(scope)
  })
  assert.match(titles[1] ?? '', /March/)
  assert.equal(titles[0], titles[1])
})
