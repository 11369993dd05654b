import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Declares } from '#packages/engine'
import { reachesOf } from './reaches.ts'

test('what an extension asks for since it was last on stands first', () => {
  const send = { name: 'notes.send', says: 'Send a note', tier: 'action' }
  const before: Declares = {
    functions: [{ ...send, effect: ['changes'] }],
    offers: [],
    folders: ['Its own folder › sent'],
    network: false,
    screen: false,
    routes: [],
  }
  const after = { ...before, network: true, functions: [{ ...send, effect: ['sends', 'changes'] }] }
  const words = (declares: Declares, agreed?: Declares) =>
    reachesOf(declares, agreed).map(({ words, isNew }) => `${isNew ? 'new: ' : ''}${words}`)

  const own = 'Keeps files in Its own folder › sent'
  assert.deepEqual(words(after, before), ['new: Reaches the internet', 'new: Send a note', own])
  assert.deepEqual(words(before, after), [own, 'new: Send a note'].toReversed())
  assert.deepEqual(words(before), [own, 'Send a note'])
})
