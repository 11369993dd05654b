import assert from 'node:assert/strict'
import { test } from 'node:test'
import { parseLabCard } from './parse-lab-card.ts'

const KINDS =
  'words, dataset, table, chart, pictures, model, run, compare, box, file, sound, video, picture, form'

const table = { kind: 'table', title: 't', columns: [{ name: 'a' }], rows: [] }
const chart = { kind: 'chart', title: 't', mark: 'bar', x: 'a', y: 'b' }
const score = { words: 'good', value: 0.9, of: 'tests' }
const model = { kind: 'model', title: 't', name: 'm', score }
const slider = { name: 'speed', label: 'Speed', kind: 'slider', min: 1, max: 5 }
const choice = { name: 'size', label: 'Size', kind: 'choice', options: ['3', '4'], value: 3 }
const form = { kind: 'form', title: 't', fields: [slider, choice], submit: 'Go' }
const run = { kind: 'run', title: 't', metrics: [{ loss: 1 }], progress: { step: 0, steps: 9 } }
const compare = {
  kind: 'compare',
  title: 't',
  models: ['a', 'b'],
  cases: ['x'],
  scores: [[1, 2]],
  cost: [0, 0],
  seconds: [1, 1],
}
const box = {
  kind: 'box',
  title: 't',
  headline: 'h',
  offers: ['Go'],
  estimate: { minutes: 1, bytes: 0, dollars: 0 },
  spent: { experiment: 0, mac_today: { minutes: 0, dollars: 0 } },
}

const misfits: [unknown, string][] = [
  [[], 'A card is an object with a kind and a title.'],
  [null, 'A card is an object with a kind and a title.'],
  [{}, `A card needs its kind: one of ${KINDS}.`],
  [
    { kind: 'Chart' },
    `“Chart” is not a kind of card. The fourteen are ${KINDS}; anything else is said in words.`,
  ],
  [{ kind: 'words', text: 'x', a: 1 }, 'A words card has a field no card knows: “a”.'],
  [{ kind: 'words', text: 'x', b: 1, a: 1 }, 'A words card has fields no card knows: “b”, “a”.'],
  [{ kind: 'words' }, 'A words card needs “text”.'],
  [{ kind: 'words', text: null }, 'A words card’s “text” should be a string.'],
  [{ kind: 'words', text: 'x', title: '' }, 'A words card’s “title” is empty.'],
  [{ ...table, title: undefined }, 'A table card needs “title”.'],
  [{ ...table, rows: Array(201).fill({}) }, 'A table card’s “rows” is too long: at most 200.'],
  [{ ...table, rows: [{ a: {} }] }, 'A table card’s “rows.0.a” is not a shape it knows.'],
  [{ ...table, rows: [3] }, 'A table card’s “rows.0” should be an object.'],
  [{ ...table, pick: 2.5 }, 'A table card’s “pick” should be a whole number.'],
  [{ ...table, pick: -1 }, 'A table card’s “pick” is too small: at least 0.'],
  [
    { ...table, columns: [{ name: 'a', width: 2 }] },
    'A table card has a field no card knows: “columns.0.width”.',
  ],
  [{ ...chart, mark: 'pie' }, 'A chart card’s “mark” should be one of “bar”, “line”, “point”.'],
  [chart, 'A chart card’s “rows” needs its data: `rows`, or `data` naming the CSV beside it.'],
  [
    { ...model, score: { ...score, value: 1.2 } },
    'A model card’s “score.value” is too big: at most 1.',
  ],
  [{ ...model, facts: [['a']] }, 'A model card’s “facts.0” should be a pair of texts.'],
  [
    {
      ...model,
      matrix: {
        rows: ['a', 'b'],
        cols: ['a', 'b'],
        cells: [
          [1, 2],
          [1, 2, 3],
        ],
      },
    },
    'A model card’s “matrix.cells” has a row of cells that does not match its rows and cols.',
  ],
  [
    { kind: 'pictures', title: 't', items: [], filters: [{ name: 'cat' }] },
    'A pictures card needs “filters.0.count”.',
  ],
  [{ ...box, offers: [] }, 'A box card’s “offers” is empty.'],
  [
    { ...form, fields: [choice, { ...slider, min: 5 }], submit: '' },
    'A form card’s “fields.1” is a slider and needs `min` below `max`.',
  ],
  [
    { ...form, fields: [{ ...choice, options: undefined }] },
    'A form card’s “fields.0” is a choice and needs its `options`.',
  ],
  [
    { ...form, fields: [{ ...choice, value: 5 }] },
    'A form card’s “fields.0” starts on a value that is not one of its `options`.',
  ],
  [
    { ...form, fields: [slider, slider] },
    'A form card’s “fields” has two fields with the same name.',
  ],
  [{ ...compare, of: 0 }, 'A compare card’s “of” should be above 0.'],
  [
    { ...compare, scores: [[1]], cost: [] },
    'A compare card’s “scores” needs one row per case with one score per model.',
  ],
  [{ ...compare, seconds: [1] }, 'A compare card’s “cost” needs one cost and one time per model.'],
  [
    { ...compare, per_dollar: 'c' },
    'A compare card’s “best” names a model that is not in `models`.',
  ],
]
for (const [value, line] of misfits) {
  test(line, () => assert.deepEqual(parseLabCard(value), { ok: false, line }))
}

test('a card that fits nowhere in a very long list is refused too', () => {
  const items = [{ file: 'a.png', tags: Array(200_000).fill(5) }]
  assert.deepEqual(parseLabCard({ kind: 'pictures', title: 't', items }), {
    ok: false,
    line: 'A pictures card doesn’t fit in more places than can be told.',
  })
})

test('a column may be called __proto__, and its cells are looked at', () => {
  const withRow = (row: string) => parseLabCard({ ...table, rows: [JSON.parse(row)] })
  assert.match(JSON.stringify(withRow('{"__proto__":5}')), /"rows":\[{"__proto__":5}\]/)
  assert.deepEqual(withRow('{"__proto__":{"a":1}}'), {
    ok: false,
    line: 'A table card’s “rows.0.__proto__” is not a shape it knows.',
  })
})

for (const [card, defaults] of [
  [{ kind: 'words', text: 'x' }, {}],
  [{ ...table, rows: [{ a: null, b: true }], pick: 3 }, {}],
  [{ ...chart, data: 'loss.csv' }, {}],
  [{ ...chart, rows: [] }, {}],
  [model, {}],
  [form, {}],
  [box, {}],
  [run, { state: 'running' }],
  [compare, { of: 5 }],
] as [Record<string, unknown>, object][]) {
  test(`a ${card.kind} card that fits comes back whole`, () =>
    assert.deepEqual(parseLabCard(card), { ok: true, card: { ...card, ...defaults } }))
}
