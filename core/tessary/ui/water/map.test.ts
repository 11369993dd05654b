import assert from 'node:assert/strict'
import { test } from 'node:test'
import { flatAt } from './flat.ts'
import { frameOf, plotNear } from './map.ts'

test('every island is on the map, and one’s own in its middle from side to side', () => {
  for (const plots of [[], [0, 1], Array.from({ length: 60 }, (_, plot) => plot)]) {
    const places = plots.map(flatAt)
    const { x, z, wide, high } = frameOf(places)
    assert.equal(x, -wide / 2)
    for (const [px, pz] of [[0, 0], ...places] as const) {
      assert.ok(px - 3 > x && px + 3 < x + wide, `${px} lies beside the map`)
      assert.ok(pz - 3 > z && pz + 3 < z + high, `${pz} lies above or below the map`)
    }
  }
})

test('an island lands on the free place nearest to where it was let go', () => {
  assert.equal(plotNear([6.5, 0.4], [2]), 0)
  const beside = plotNear([6.5, 0.4], [0])
  assert.ok(beside !== undefined && beside !== 0)
  assert.notEqual(plotNear([0, 0], [0, 1, 2, 3]), undefined, 'one’s own island is in its way')
})
