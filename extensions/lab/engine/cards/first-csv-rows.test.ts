import assert from 'node:assert/strict'
import { test } from 'node:test'
import { csvRows } from '#packages/contracts'
import { firstCsvRows } from './first-csv-rows.ts'

for (const text of ['a,b\r\n\r\n1,"x\ny ""z"""\r\n2,3\r\n4,5\r\n', 'a\r1\r2\r3', 'a\n"1\n2', '']) {
  test(`the first rows of ${JSON.stringify(text)} are those of all of it`, () => {
    assert.deepEqual(firstCsvRows(text, 2), csvRows(text).slice(0, 2))
  })
}

test('a table too wide to show gives no rows', () => {
  const line = `${'1,'.repeat(4_000_000)}\n`
  assert.equal(firstCsvRows(line + line, 2), undefined)
})

for (const [what, cell] of [
  ['plain', 'x'],
  ['with quotes', '"a, ""b"""'],
] as const) {
  test(`of a wide table, ${what}, a chart gets the columns that it draws`, () => {
    const line = (first: string) => `${first},${`${cell},`.repeat(999)}2.5,${cell}\n`
    const header = `a,${'b,'.repeat(999)}y,"c,d"\n`
    const text = header + line('1') + line('') + line('3').repeat(98)
    const rows = firstCsvRows(text, 99, ['a', 'y'])
    assert.equal(rows?.length, 99)
    assert.deepEqual(rows?.slice(0, 2), [
      { a: 1, y: 2.5 },
      { a: null, y: 2.5 },
    ])
  })
}
