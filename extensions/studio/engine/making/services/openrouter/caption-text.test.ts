import assert from 'node:assert/strict'
import { test } from 'node:test'
import { captionText } from './caption-text.ts'

for (const [answer, text] of [
  ['```json\n{"caption":"A dog ","tags":["#pet","good boy"]}\n```', 'A dog\n\n#pet #goodboy'],
  ['{"caption":"A dog"}', 'A dog'],
  [' Just a dog. ', 'Just a dog.'],
  ['{"title":"A dog"}', '{"title":"A dog"}'],
] as const) {
  test(`a caption from ${answer}`, () => assert.equal(captionText(answer), text))
}
