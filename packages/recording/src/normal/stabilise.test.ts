import assert from 'node:assert/strict'
import { tmpdir } from 'node:os'
import { test } from 'node:test'
import { stabiliseText, stabiliseValue } from './stabilise.ts'

for (const [text, still] of [
  ['run-mfx2k9qa4f09c1 at 2027-01-01 13:22', 'run-<t>4f09c1 at <time>'],
  ['hi\n\n(now: Fri 1 Jan 2027, 13:23)', 'hi\n\n(now: <time>)'],
  ['2027-01-01T13:22:05.120+01:00, 2027-01-01', '<time>, 2027-01-01'],
  ['updated%3A%3E%3D2026-12-02T13%3A25%3A36.384Z', 'updated%3A%3E%3D<time>'],
  ['since%202026-12-02T13%3A25%2B01%3A00', 'since%20<time>'],
  ['Fri Jan 01 2027 13:22:05 GMT+0100 (Central European Standard Time).', '<time>.'],
  ['It worked (0.3 s, less than $0.01).', 'It worked (<n> s, less than $0.01).'],
  ['It worked (12.0 s, $1.20).', 'It worked (<n> s, $1.20).'],
  ['Done · Reading example.com/ · 14 ms · exit 0', 'Done · Reading example.com/ · <took> · exit 0'],
  ['Running · x · 12.34 s\nDone · y · 1 h 5 min', 'Running · x · <took>\nDone · y · <took>'],
  ['Turn 3: 4 steps, 12.5 s', 'Turn 3: 4 steps, <took>'],
  ['data:\n "state": "done",\n "secs": 12.5,', 'data:\n "state": "done",\n "secs": <took>,'],
  ['a clip of 5 s', 'a clip of 5 s'],
  ['![](data:image/png;base64,iVBORw0K/+==)', '![](data:image/png;base64,<picture>)'],
  ['ending on its commit 1a2b3c4.', 'ending on its commit <sha>.'],
  [`"${tmpdir()}/x-81/a" ${tmpdir()}/ ${tmpdir()}/b`, `"<tmp>/<dir>/a" ${tmpdir()}/ <tmp>/<dir>`],
  ['(http://localhost:81/a?b=c) https://[::1]', '(http://<local>) http://<local>'],
  ['1500000000000 1499999999999 1500000000.25', '<ms> 1499999999999 <s>'],
] as const) {
  test(`${JSON.stringify(text)} becomes ${JSON.stringify(still)}`, () =>
    assert.equal(stabiliseText(text, {}), still))
}

test('ids stay whole to be paired', () => {
  assert.equal(stabiliseText('run-mfx2k9qa4f09c1', { ids: 'keep' }), 'run-mfx2k9qa4f09c1')
})

for (const [value, still] of [
  [
    { b: 1_500_000_000_000, a: 1_499_999_999_999 },
    { a: 1_499_999_999_999, b: '<time>' },
  ],
  [
    { password: 'x', Token: { a: 1 }, nonce: 'y', 'code-verifier': 'z' },
    { nonce: '<nonce>', 'code-verifier': '<nonce>' },
  ],
  [
    { state: 'x', redirect_uri: 'app:/' },
    { state: '<nonce>', redirect_uri: 'app:/' },
  ],
  [
    { state: 'open', none: undefined, is: null },
    { state: 'open', is: null },
  ],
] as const) {
  test(`${JSON.stringify(value)} stands still`, () => {
    assert.deepEqual(stabiliseValue(value, {}), still)
  })
}

test('a member may have any name', () => {
  const json = '{"__proto__":{"a":1}}'
  assert.equal(JSON.stringify(stabiliseValue(JSON.parse(json), {})), json)
})
