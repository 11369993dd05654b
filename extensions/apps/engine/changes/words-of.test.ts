import assert from 'node:assert/strict'
import { test } from 'node:test'
import { wordsOf } from './words-of.ts'

test('each thing that was done has its line', () => {
  const lines = [
    wordsOf('made', { kind: 'function', name: 'stocks.add_price' }),
    wordsOf('changed', { kind: 'page', name: 'Its screen' }),
    wordsOf('out', { kind: 'route', name: 'GET /today' }),
    wordsOf('failed', { kind: 'file', name: 'lib/items.ts' }),
    wordsOf('made', { kind: 'reach', name: 'the internet' }),
    wordsOf('made', { kind: 'extension', name: 'Coffee' }),
    wordsOf('making', { kind: 'extension', name: 'Coffee' }),
    wordsOf('failed', { kind: 'extension', name: 'Coffee', part: 'logo' }),
  ]
  assert.deepEqual(lines, [
    'Made the function stocks.add_price',
    'Changed the page Its screen',
    'Took out the route GET /today',
    'Couldn’t make the file lib/items.ts',
    'Added the internet',
    'Named it Coffee',
    'Making who it is',
    'Couldn’t draw its logo',
  ])
})
