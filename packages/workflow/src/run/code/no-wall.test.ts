import assert from 'node:assert/strict'
import { test } from 'node:test'
import { run } from '../test-run.ts'

// Read once, by the first that asks what wall there is.
process.env.TESSARY_WALL = '/none'
const skip = process.platform === 'darwin' ? 'a Mac always has its wall' : false

test('on a device without a wall steps are worked out, and scripts refused', { skip }, async () => {
  const { nodes } = await run(
    `const a = compute((n) => n + 1, 1)
const b = run({ node: true, code: 'console.log(1)' })
out([await a, await b])`,
    {},
    { folder: '/none', files: {} },
  )
  const became = nodes.map(({ id, data, reason }) => [id, reason ?? data])
  assert.deepEqual(Object.fromEntries(became), {
    a: 2,
    b: 'No sandbox on this device yet: a script runs only inside one',
  })
})
