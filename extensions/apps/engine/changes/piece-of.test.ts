import assert from 'node:assert/strict'
import { test } from 'node:test'
import { pieceOf } from './piece-of.ts'

const coffee = { id: 'coffee', name: 'Coffee' }

for (const [path, content, kind, name] of [
  ['./extension.ts', undefined, 'extension', 'Coffee'],
  ['functions/add_cup.ts', undefined, 'function', 'coffee.add_cup'],
  ['functions/add.ts', 'defineFunction({\n  name: "coffee.add_cup",', 'function', 'coffee.add_cup'],
  ['functions/lib/cups.ts', undefined, 'file', 'functions/lib/cups.ts'],
  ['ui/index.tsx', undefined, 'page', 'Coffee'],
  ['ui/by-the_week.tsx', undefined, 'page', 'By the week'],
  ['ui/parts/cup.tsx', undefined, 'file', 'ui/parts/cup.tsx'],
] as const) {
  test(`${path} stands for the ${kind} ${name}`, () =>
    assert.deepEqual(pieceOf(path, coffee, content), { kind, name }))
}

test('the screen of one without a name yet has one', () => {
  const piece = pieceOf('ui/index.tsx', { id: 'trackscups', name: '' })
  assert.deepEqual(piece, { kind: 'page', name: 'Its screen' })
})
