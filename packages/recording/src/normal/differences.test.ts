import assert from 'node:assert/strict'
import { test } from 'node:test'
import { differences } from './differences.ts'

const WHOLE = '(the whole request)'
const long = (letter: string) => `${'a'.repeat(10)}${letter.repeat(190)}`
const shorter = 'a'.repeat(100)

for (const [recorded, now, list] of [
  [{ a: 1, b: [2] }, { b: [2], a: 1 }, []],
  [[1, 2], [1, 2, 3], [{ path: '[2]', recorded: undefined, now: 3 }]],
  [{ a: [{ b: 1 }] }, { a: [{ b: 2 }] }, [{ path: 'a[0].b', recorded: 1, now: 2 }]],
  [{ a: null }, {}, [{ path: 'a', recorded: null, now: undefined }]],
  [1, '1', [{ path: WHOLE, recorded: 1, now: '1' }]],
  [
    long('b'),
    long('c'),
    [
      {
        path: `${WHOLE} (from character 10)`,
        recorded: `${long('b').slice(0, 160)}…`,
        now: `${long('c').slice(0, 160)}…`,
      },
    ],
  ],
  [
    shorter,
    `${shorter}${'b'.repeat(30)}`,
    [
      {
        path: `${WHOLE} (from character 100)`,
        recorded: `…${'a'.repeat(40)}`,
        now: `…${'a'.repeat(40)}${'b'.repeat(30)}`,
      },
    ],
  ],
] as const) {
  test(`differences: ${JSON.stringify(list).slice(0, 80)}`, () => {
    assert.deepEqual(differences(recorded, now), list)
  })
}
