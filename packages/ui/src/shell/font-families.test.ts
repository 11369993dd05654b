import assert from 'node:assert/strict'
import { test } from 'node:test'
import { familiesOf } from './font-families.ts'

const USUAL = 'ui-monospace, "SF Mono", Menlo, monospace'

for (const [font, families, why] of [
  ['sfmono', USUAL, 'the usual one'],
  ['menlo', 'Menlo, monospace', 'a listed one'],
  [{ family: 'Fira Code', from: 'fetched' }, `"Fira Code", ${USUAL}`, 'one that is fetched'],
  [{ family: 'x", url(//a.example)', from: 'system' }, USUAL, 'a name that would leave its quotes'],
] as const) {
  test(`a code font in a style sheet: ${why}`, () => {
    assert.equal(familiesOf(font, 'code'), families)
  })
}
