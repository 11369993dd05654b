import assert from 'node:assert/strict'
import { test } from 'node:test'
import { editScript, type FileDiff, fileDiff } from './index.ts'

const lines = (count: number, word = 'line') =>
  Array.from({ length: count }, (_, i) => `${word} ${i + 1}`)

/** The lines 1 to `count`, some of them changed. */
function texts(count: number, ...changed: number[]): [string, string] {
  const before = lines(count)
  const after = before.map((line, i) => (changed.includes(i + 1) ? `new ${i + 1}` : line))
  return [before.join('\n'), after.join('\n')]
}

const places = (diff: FileDiff | null) => diff?.hunks.map(({ a, b, lines }) => [a, b, lines.length])

test('a changed line stands between three lines before and after', () => {
  assert.deepEqual(fileDiff('a', ...texts(10, 5)), {
    path: 'a',
    kind: 'changed',
    added: 1,
    removed: 1,
    hunks: [
      {
        a: 2,
        b: 2,
        lines: [
          ...[' line 2', ' line 3', ' line 4'],
          ...['-line 5', '+new 5'],
          ...[' line 6', ' line 7', ' line 8'],
        ],
      },
    ],
  })
})

for (const [why, [before, after], hunks] of [
  ['six equal lines between two changes', texts(20, 1, 8), [[1, 1, 13]]],
  [
    'seven of them',
    texts(20, 1, 9),
    [
      [1, 1, 5],
      [6, 6, 8],
    ],
  ],
  ['no file before', [null, 'one\ntwo\n'], [[1, 1, 2]]],
  ['no file after', ['one\ntwo', null], [[1, 1, 2]]],
  ['the same text', ['one', 'one'], undefined],
  ['other line ends', ['one\r\ntwo\r\n', 'one\ntwo'], undefined],
  ['an empty new file', [null, ''], undefined],
  ['no text', ['one', 'o\0e'], []],
] as const) {
  test(`hunks of ${why}`, () => assert.deepEqual(places(fileDiff('a', before, after)), hunks))
}

test('a long diff keeps its first lines and the counts of all', () => {
  const diff = fileDiff('a', ...texts(40, 1, 20, 40), 7)
  assert.deepEqual(
    { added: diff?.added, places: places(diff), more: diff?.more },
    {
      added: 3,
      places: [
        [1, 1, 5],
        [17, 17, 2],
      ],
      more: 11,
    },
  )
  const [line = ''] = fileDiff('a', null, 'x'.repeat(5_000))?.hunks[0]?.lines ?? []
  assert.deepEqual({ length: line.length, end: line.at(-1) }, { length: 401, end: '…' })
})

for (const [others, kept] of [
  [998, 1],
  [1_100, 0],
] as const) {
  test(`a line that moved past ${others} others is ${kept ? 'kept' : 'given up'}`, () => {
    const script = editScript(['moved', ...lines(others)], [...lines(others, 'other'), 'moved'])
    const equal = script.filter(({ op }) => op === '=').length
    assert.deepEqual({ equal, steps: script.length }, { equal: kept, steps: 2 * others + 2 - kept })
  })
}

test('a script leads from one text to the other by the fewest edits', () => {
  for (const [a, b, edits] of [
    ['abcabba', 'cbabac', 5],
    ['aab', 'ab', 1],
    ['xaby', 'xbay', 2],
    ['', 'ab', 2],
  ] as const) {
    const script = editScript([...a], [...b])
    const after = script.map(({ op, a: at, b: to }) =>
      op === '-' ? '' : op === '=' ? a[at] : b[to],
    )
    assert.deepEqual(
      { after: after.join(''), edits: script.filter(({ op }) => op !== '=').length },
      { after: b, edits },
    )
  }
})
