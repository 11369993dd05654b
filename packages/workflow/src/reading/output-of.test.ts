import assert from 'node:assert/strict'
import { test } from 'node:test'
import { listText } from '../run/text.ts'
import { outputOf } from './output-of.ts'

const long = 'x'.repeat(161)
const people = Array.from({ length: 60 }, (_, n) => ({ name: `n${n}`, note: '' }))
const picture = { id: 'a-1', app: 'studio', kind: 'image', title: 'A cat', open: '#/studio/a-1' }
const report = { id: 'f-1', app: 'lab', kind: 'file', title: 'Report', open: '#/lab/f-1' }

for (const [what, data, output] of [
  ['a call without data of its own', { summary: 'Sent', made: [], open: '#/a' }, text('Sent')],
  ['an answer', { text: 'Yes.\n' }, text('Yes.\n')],
  [
    'records beside a field',
    { items: [{ a: 1 }, { a: [2] }, { b: 'x' }], note: 'three' },
    {
      shape: 'table',
      table: {
        columns: ['a', 'b'],
        rows: [
          ['1', ''],
          ['[2]', ''],
          ['', 'x'],
        ],
        more: 0,
      },
      fields: [{ name: 'note', value: 'three' }],
    },
  ],
  ['plain values', ['a\nb', 2, null], text('- a b\n- 2\n- ')],
  [
    'paths',
    ['/home/a/Cat.PNG', '~/notes.txt'],
    {
      shape: 'files',
      files: [
        { title: 'Cat.PNG', path: '/home/a/Cat.PNG', picture: true },
        { title: 'notes.txt', path: '~/notes.txt' },
      ],
    },
  ],
  ['what only looks like a path', '/ a.txt', text('/ a.txt')],
  ['words that begin with a slash', '/remind me at 9.30 today', text('/remind me at 9.30 today')],
  ['one long field', { answer: long }, text(long)],
  [
    'two long fields',
    { a: long, b: long },
    {
      shape: 'fields',
      fields: [
        { name: 'a', value: long },
        { name: 'b', value: long },
      ],
    },
  ],
  ['a field that is called like no other', { __proto__: null, n: 0 }, fields({ n: '0' })],
  ['nothing', null, { shape: 'empty' }],
] as const) {
  test(`the output of ${what}`, () => assert.deepEqual(outputOf(data), output))
}

test('a long list shows its first rows, and counts those that the run left out too', () => {
  const { table } = outputOf(people, '', [], 7)
  assert.deepEqual(
    { columns: table?.columns, rows: table?.rows.length, more: table?.more },
    { columns: ['name'], rows: 50, more: 17 },
  )
})

test('without its data a table is read out of the text', () => {
  const rows = [
    { name: 'a, "b"', note: 'two\nlines' },
    { name: 'c', note: null },
  ]
  const output = outputOf(undefined, `Found two.\n${listText(rows)}`)
  assert.deepEqual(output, {
    shape: 'table',
    text: 'Found two.',
    table: {
      columns: ['name', 'note'],
      rows: [
        ['a, "b"', 'two\nlines'],
        ['c', ''],
      ],
      more: 0,
    },
  })
  assert.deepEqual(outputOf(undefined, 'items (2, as csv):'), text('items (2, as csv):'))
})

test('things made are pictures or files', () => {
  const { title, open } = report
  assert.deepEqual(outputOf(null, null, [report, picture]), {
    shape: 'pictures',
    pictures: [picture],
    files: [{ title, open }],
  })
})

function text(words: string) {
  return { shape: 'text', text: words }
}

function fields(values: Record<string, string>) {
  return {
    shape: 'fields',
    fields: Object.entries(values).map(([name, value]) => ({ name, value })),
  }
}
