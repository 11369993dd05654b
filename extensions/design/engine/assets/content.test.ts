import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { testFolder } from '../test-folder.ts'
import { dataFiles, placeholderProblems, setData } from './content.ts'

test('content is listed with its rows', (t) => {
  const dir = testFolder(t, {
    'src/data/menu.json': '[{"name":"Tea"},{"name":"Scone"}]',
    'src/data/about.json': '{"open":true}',
    'src/data/broken.json': '[{',
    'src/data/null.json': 'null',
    'src/data/._menu.json': 'what a Mac leaves on other disks',
    'src/data/menu.txt': '',
  })
  assert.deepEqual(dataFiles(dir), [
    { file: 'about.json', rows: 1, value: { open: true } },
    { file: 'broken.json', rows: 0, value: undefined },
    { file: 'menu.json', rows: 2, value: [{ name: 'Tea' }, { name: 'Scone' }] },
    { file: 'null.json', rows: 0, value: null },
  ])
})

test('content is written under a plain name', (t) => {
  const dir = testFolder(t)
  assert.equal(setData(dir, 'products', [{ name: 'Tea' }]), 'src/data/products.json')
  assert.equal(setData(dir, 'src/data/people.JSON', {}), 'src/data/people.json')
  assert.equal(
    readFileSync(join(dir, 'src/data/products.json'), 'utf8'),
    '[\n  {\n    "name": "Tea"\n  }\n]\n',
  )
  for (const [file, value, status] of [
    ['../../design', [], 400],
    ['', [], 400],
    ['..', [], 400],
    ['prices', 5, 400],
    ['prices', null, 400],
    ['prices', ['x'.repeat(1_000_000)], 413],
  ] as const) {
    assert.throws(() => setData(dir, file, value), { status }, `${file} ${status}`)
  }
  assert.deepEqual(
    dataFiles(dir).map(({ file }) => file),
    ['people.json', 'products.json'],
  )
})

for (const [text, problems] of [
  ['["Lorem Ipsum", \'Item 2\', "Item 3"]', [/: it has lorem ipsum;/, /: “Item 2” is a place/]],
  ['["item 2", "Item two", "Item 2 of 5", "Table 2"]', []],
] as const) {
  test(`placeholders in ${text}`, () => {
    const lines = placeholderProblems('src/data/a.json', text)
    assert.equal(lines.length, problems.length)
    for (const [index, problem] of problems.entries()) assert.match(lines[index] ?? '', problem)
  })
}
