import assert from 'node:assert/strict'
import { test } from 'node:test'
import { type FontsHere, fontHere, fontPick } from './fonts.ts'

const fetched = (family: string) => ({ family, from: 'fetched' })
const system = (family: string) => ({ family, from: 'system' })

for (const [value, kind, pick, why] of [
  ['newyork', 'text', 'newyork', 'a listed font stays its id'],
  ['menlo', 'text', system('menlo'), 'an id of the other kind is a family'],
  ['jetbrains mono', 'code', fetched('JetBrains Mono'), 'an open font by its family'],
  ['fira-code', 'code', fetched('Fira Code'), 'an open font by its id'],
  ['JetBrains Mono', 'text', system('JetBrains Mono'), 'an open font of the other kind'],
  ['  PT \n Sans ', 'text', system('PT Sans'), 'blanks are cleaned'],
  [system('ヒラギノ角ゴ ProN'), 'text', system('ヒラギノ角ゴ ProN'), 'any alphabet'],
  [fetched('inter'), 'text', fetched('Inter'), 'an open font’s own spelling'],
  [fetched('Inter'), 'code', undefined, 'an open font of the other kind can’t be got for it'],
  [fetched('PT Sans'), 'text', undefined, 'nobody offers to fetch it'],
  [system('x"; } body { display: none'), 'text', undefined, 'a way out of the style sheet'],
  ['a\\22 ', 'text', undefined, 'an escape'],
  [{ family: 'Inter' }, 'text', undefined, 'no pick'],
  [13, 'text', undefined, 'no font at all'],
] as const) {
  test(`a ${kind} font, ${why}`, () => assert.deepEqual(fontPick(value, kind), pick))
}

test('a font is here when it is listed, got or installed', () => {
  const fonts: FontsHere = {
    system: 'linux',
    faces: [{ family: 'fira code', kind: 'code' }],
    open: [
      { id: 'inter', state: 'here' },
      { id: 'fira-code', state: 'missing' },
      { id: 'jetbrains-mono', state: 'missing' },
    ],
  }
  const values = ['sf', 'menlo', fetched('Inter'), fetched('Fira Code'), fetched('JetBrains Mono')]
  const here = (values as Parameters<typeof fontHere>[0][]).map((value) => fontHere(value, fonts))
  assert.deepEqual(here, [true, true, true, true, false])
  assert(fontHere({ family: 'Anything', from: 'system' }))
})
