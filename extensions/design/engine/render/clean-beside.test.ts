import assert from 'node:assert/strict'
import { test } from 'node:test'
import { cleanBeside } from './clean-beside.ts'

test('long markup is cleaned beside the engine, and what fills the memory ends there', async () => {
  const honest = '<p>x</p>'.repeat(60_000)
  const sly = `${honest}<script>x()</script>`
  const attributes = Array.from({ length: 300 }, (_, i) => `a${i}=""`).join(' ')
  const hostile = `<p ${attributes}>`.repeat(5000)
  assert.equal(await cleanBeside({ drawn: { markup: sly } }, 60_000), honest)
  assert.equal(await cleanBeside({ drawn: { markup: hostile } }, 60_000), '')
})
