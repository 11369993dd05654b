import assert from 'node:assert/strict'
import { test } from 'node:test'
import { isOneOff, PLAY_WORDS, sessionKey } from './play-tools.ts'

test('refusals name all sixteen tools as their cards do', () => {
  assert.equal(
    PLAY_WORDS,
    'the Terminal, Python, Node, DuckDB, SQLite, PostgreSQL, ClickHouse, Ruby, R, Swift, Deno, Bun, Julia, Elixir, Haskell and Redis',
  )
})

for (const [tool, key, why] of [
  ['python', 'rain/python', 'an experiment has a card of its own'],
  ['file:python', 'file:python', 'a file runs once for all'],
  ['env:ruby', 'rain/env:ruby', 'Ruby has no packages here'],
] as const) {
  test(`${tool} of an experiment is ${key}: ${why}`, () => {
    assert.deepEqual(
      { key: sessionKey(tool, 'rain'), isOneOff: isOneOff(tool) },
      { key, isOneOff: key === tool },
    )
  })
}
