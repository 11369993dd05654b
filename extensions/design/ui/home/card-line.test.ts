import assert from 'node:assert/strict'
import { test } from 'node:test'
import { cardLine } from './card-line.ts'

const CASES = [
  [{ screens: 1 }, '1 screen'],
  [{ screens: 3, drawing: 1 }, '3 screens · drawing'],
  [{ drawing: 1 }, 'drawing'],
  [{ from: 'figma' }, 'Pictures from Figma'],
  [{}, 'Nothing yet'],
  [{ kind: 'svg', variations: 2 }, '2 variations'],
  [{ kind: 'svg', from: 'figma' }, 'Nothing yet'],
] as const

for (const [told, line] of CASES) {
  test(`a card says “${line}” of ${JSON.stringify(told)}`, () => {
    assert.equal(cardLine({ screens: 0, drawing: 0, from: 'words', ...told }), line)
  })
}
