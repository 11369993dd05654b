import assert from 'node:assert/strict'
import { test } from 'node:test'
import { familiesIn, unknownFamilies, usedFamilies } from './used-families.ts'

for (const [value, families] of [
  [
    '600 48px/1.1 -apple-system, system-ui, sans-serif',
    ['-apple-system', 'system-ui', 'sans-serif'],
  ],
  [
    `italic 400 clamp(1rem, 2vw, 2rem) / 1.5 "Source Serif 4", Georgia`,
    ['Source Serif 4', 'Georgia'],
  ],
  ['Open   Sans, "A, B" !important', ['Open Sans', 'A, B']],
  ['var(--type-body), serif', ['serif']],
  ['16px', []],
] as const) {
  test(`families in ${value}`, () => assert.deepEqual(familiesIn(value), families))
}

test('the families that sources name', () => {
  const css = `:root { --type-body: 400 16px Inter; --types: 1px No }
    /* font-family: Old */ a { font-family: "Brand", inter; font: var(--type-body) }
    b{FONT:700 1em Fraunces;background:url(font-family:No)}`
  const script = `<p style={{ fontFamily: "'JetBrains Mono', monospace", font: '1px No' }} />`
  const used = usedFamilies([
    { path: 'src/tokens.css', text: css },
    { path: 'src/screens/Home.tsx', text: script },
  ])
  assert.deepEqual(used, ['Inter', 'Brand', 'inter', 'Fraunces', 'JetBrains Mono', 'monospace'])
  assert.deepEqual(unknownFamilies(used, []), ['Brand'])
  assert.deepEqual(unknownFamilies(used, [{ family: 'brand', from: 'yours', faces: [] }]), [])
})
