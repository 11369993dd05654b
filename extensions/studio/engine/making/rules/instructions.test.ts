import assert from 'node:assert/strict'
import { test } from 'node:test'
import { promptText } from './instructions.ts'

for (const [why, task, words, pattern] of [
  ['the person’s words alone', 'create', ' a red chair ', /^a red chair$/],
  ['below the instruction', 'words', 'make it blue', /^\S.*\.\n\nmake it blue$/],
  ['on its line', 'sfx', 'a door', /^[^\n]+: a door$/],
  ['a colon without words', 'sfx', ' ', /^[^\n]+[^:]\.$/],
  ['instead of it', 'vup', 'keep the grain', /^keep the grain$/],
] as const) {
  test(`the text of a task: ${why}`, () => assert.match(promptText(task, words), pattern))
}
