import assert from 'node:assert/strict'
import { test } from 'node:test'
import { around, arrange } from './arrange.ts'

test('screens lie where they were put, and the others in rows that touch nothing', () => {
  const size = { w: 400, h: 800 }
  const screens = Array.from({ length: 13 }, (_, n) => ({ id: `s${n}`, size }))
  const put = { id: 'put', size, pos: { x: -900, y: 200 } }
  const boxes = arrange([...screens, put])
  assert.deepEqual(boxes.get('put'), { x: -900, y: 200, ...size })
  const all = [...boxes.values()]
  for (const [n, a] of all.entries()) {
    for (const b of all.slice(n + 1)) {
      const apart = a.x + a.w <= b.x || b.x + b.w <= a.x || a.y + a.h <= b.y || b.y + b.h <= a.y
      assert.ok(apart, JSON.stringify([a, b]))
    }
  }
  const { x, w } = around(all)
  assert.ok(x === -900 && w > 2000)
})
