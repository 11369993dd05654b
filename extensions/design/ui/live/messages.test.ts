import assert from 'node:assert/strict'
import { test } from 'node:test'
import { messageIn } from './messages.ts'

test('a live page is heard as text and numbers, whatever it sends', () => {
  const cases: [unknown, unknown][] = [
    [{ kind: 'go', screen: 'cart' }, undefined],
    [{ design: 1, kind: 'else' }, undefined],
    [
      { design: 1, kind: 'go', screen: { html: '<b>' } },
      { kind: 'go', screen: '' },
    ],
    [
      { design: 1, kind: 'pick', c: 'Btn', cp: 'x', at: 'screens/Home.tsx:3:5', words: 'Buy' },
      {
        kind: 'pick',
        component: 'Btn',
        props: {},
        at: 'screens/Home.tsx:3:5',
        name: undefined,
        words: 'Buy',
      },
    ],
    [
      { design: 1, kind: 'zoom', by: '9', cx: 4 },
      { kind: 'zoom', by: 0, x: 4, y: 0 },
    ],
    [
      { design: 1, kind: 'comment', at: null, ex: null, ey: null, x: 0.2, y: Number.NaN },
      { kind: 'comment', x: 0.2, y: 0.5 },
    ],
  ]
  for (const [sent, heard] of cases) assert.deepEqual(messageIn(sent), heard)
})
