import assert from 'node:assert/strict'
import { test } from 'node:test'
import { askWords } from './ask-words.ts'

test('what one can ask is told without what only a model needs', () => {
  const lines = {
    'Delete a chat; what it made stays': 'Delete a chat',
    'Make pictures: from words, or a photo’s style': 'Make pictures',
    'Pack files (or a place) into one zip, tar.gz or tar; free':
      'Pack files into one zip, tar.gz or tar',
    'Add things to a space. They stay where they are.': 'Add things to a space',
    'Put a message in the person’s For You, their feed, with why: `item` is its id':
      'Put a message in your For You, your feed, with why',
  }
  assert.deepEqual(Object.keys(lines).map(askWords), Object.values(lines))
})
