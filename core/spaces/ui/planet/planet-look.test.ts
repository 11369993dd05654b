import assert from 'node:assert/strict'
import { test } from 'node:test'
import { planetLook } from './planet-look.ts'

test('a planet never changes: people know their spaces by it', () => {
  const { marks, ...look } = planetLook('k3x9a2q')
  assert.deepEqual(
    { ...look, first: marks[0] },
    {
      radius: 34,
      tilt: -14,
      hasRing: false,
      first: {
        path: 'M83.1 60.9Q80.1 64.7 75.5 68.4Q70.8 72.1 67.9 66.9Q65 61.7 65.6 57.5Q66.2 53.4 68.8 49.1Q71.4 44.9 77 45.7Q82.7 46.6 84.4 51.9Q86.1 57.2 83.1 60.9z',
        tone: 'dark',
      },
    },
  )
})

test('every seed has a planet that stands in its square', () => {
  const seeds = ['', 'ä', '😀', 'x'.repeat(40), ...Array.from({ length: 200 }, (_, at) => `${at}`)]
  const looks = seeds.map(planetLook)
  assert.ok(looks.every(({ radius, hasRing }) => radius * (hasRing ? 1.6 : 1) < 50))
  assert.ok(!JSON.stringify(looks).includes('null'))
  assert.equal(new Set(looks.map((look) => JSON.stringify(look))).size, seeds.length)
})
