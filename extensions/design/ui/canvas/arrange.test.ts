import assert from 'node:assert/strict'
import { test } from 'node:test'
import { around, arrange } from './arrange.ts'

test('screens lie in rows that touch nothing, and one that is moved leaves the others', () => {
  const size = { w: 400, h: 800 }
  const screens = Array.from({ length: 13 }, (_, n) => ({ id: `s${n}`, size }))
  const boxes = arrange(screens)
  const all = [...boxes.values()]
  for (const [n, a] of all.entries()) {
    for (const b of all.slice(n + 1)) {
      const apart = a.x + a.w <= b.x || b.x + b.w <= a.x || a.y + a.h <= b.y || b.y + b.h <= a.y
      assert.ok(apart, JSON.stringify([a, b]))
    }
  }
  const pos = { x: -900, y: 200 }
  const moved = arrange(screens.map((screen) => (screen.id === 's3' ? { ...screen, pos } : screen)))
  assert.deepEqual(moved, new Map([...boxes, ['s3', { ...pos, ...size }]]))
  assert.equal(around(moved.values()).x, -900)

  const covering = { id: 'new', size, pos: { x: 10, y: 10 } }
  const { y = 0 } = arrange([...screens, covering]).get('s0') ?? {}
  assert.ok(y > 2000, 's0 isn’t hidden')
})

test('wide screens don’t lie in one column', () => {
  const screens = ['a', 'b', 'c'].map((id) => ({ id, size: { w: 1440, h: 900 } }))
  const { w, h } = around(arrange(screens).values())
  assert.ok(w > h, `${w} × ${h}`)
})
