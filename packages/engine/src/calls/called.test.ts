import assert from 'node:assert/strict'
import { test } from 'node:test'
import { z } from 'zod'
import { defineFunction, type FunctionDef } from '#packages/contracts'
import { registry } from '#packages/functions'
import type { AppNames } from './app-names.ts'
import { calledOf, givenWords, openArgs, placeOfCall } from './called.ts'

const fn = (name: string, more: Partial<FunctionDef> = {}) =>
  defineFunction({
    name,
    tier: 'action',
    says: name,
    input: z.looseObject({}),
    effect: ['changes'],
    story: { doing: () => '', done: () => '' },
    run: () => undefined,
    ...more,
  })

const functions = registry()
functions.add(
  fn('lab.read_file'),
  fn('pay.send', { needs: ['bank'] }),
  fn('keys.save', { secret: () => 'Saving a key' }),
)
const names: AppNames = {
  nameOf: () => undefined,
  isExtension: (id) => id === 'lab',
  hasLogo: () => false,
}
const key = { key: 's3cret' }

for (const [tool, args, fn, given, place] of [
  ['call', { name: 'lab.read_file', args: { path: 'a.md' } }, 'lab.read_file', 'a.md', 'lab'],
  ['lab_read_file', { path: 'a.md' }, 'lab.read_file', 'a.md', 'lab'],
  ['mcp__tessary__lab_read_file', { path: 'a.md' }, 'lab.read_file', 'a.md', 'lab'],
  ['mcp__tessary__call', { name: 'pay.send', args: { sum: 3 } }, 'pay.send', '3', 'bank'],
  ['keys_save', key, 'keys.save', 'Saving a key', 'keys'],
  ['mcp__tessary__ask', { question: 'Which?' }, 'ask', 'Which?', 'studio'],
  ['read_file', { path: 'a.md' }, 'read_file', 'a.md', 'files'],
  ['look', { words: 'tea' }, 'look', 'tea', 'spaces'],
] as const) {
  test(`${tool} ${JSON.stringify(args)} is shown as ${fn}`, () => {
    const called = calledOf(functions, tool, args)
    const { place: where } = placeOfCall(called, names, 'studio')
    const words = { fn: called.fn, given: givenWords(called.input), place: where }
    assert.deepEqual(words, { fn, given, place })
  })
}

test('what a function keeps secret stands in no arguments, however it was called', () => {
  const open = (tool: string, args: object) => openArgs(functions, tool, { ...args })
  const call = { name: 'keys.save', args: key }
  const words = 'Saving a key'
  assert.deepEqual(open('call', call), { name: 'keys.save', args: words })
  assert.deepEqual(open('mcp__tessary__call', call), { name: 'keys.save', args: words })
  assert.deepEqual(open('keys_save', key), { args: words })
  assert.deepEqual(open('lab_read_file', { path: 'a.md' }), { path: 'a.md' })
})
