import assert from 'node:assert/strict'
import { test } from 'node:test'
import { loadColouring } from './colours.ts'

const CODE = `/* A size
   in MB */
const size = \`\${bytes
  / 1_000_000} MB\` // "so"
`

test('code that grows letter by letter has the colours that it has as a whole', async () => {
  const growing = await loadColouring('ts')
  const whole = await loadColouring('TypeScript')
  assert.ok(growing && whole)
  for (let end = 1; end < CODE.length; end++) growing(CODE.slice(0, end))

  const lines = whole(CODE)
  assert.deepEqual(growing(CODE), lines)
  assert.deepEqual(lines[1], [{ text: '   in MB */', colour: 'var(--code-comment)' }])
  assert.equal(lines.map((line) => line.map(({ text }) => text).join('')).join('\n'), CODE)
  // Another code in its place.
  assert.deepEqual(growing('1'), [[{ text: '1', colour: 'var(--code-number)' }]])
  assert.equal(await loadColouring('klingon'), undefined)
})
