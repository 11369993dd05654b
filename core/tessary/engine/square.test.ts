import assert from 'node:assert/strict'
import { test } from 'node:test'
import { squareOf } from './square.ts'

test('a square has the three corners by which a camera finds it, and a fourth without', async () => {
  const { size, path } = await squareOf('https://relay.example/join#secret')
  const dark = new Set<string>()
  for (const [, x, y, length] of path.matchAll(/M(\d+) (\d+)h(\d+)v1h-\3z/g)) {
    for (let at = 0; at < Number(length); at++) dark.add(`${Number(x) + at} ${y}`)
  }
  /** A dark ring of seven modules around a light one. */
  const isCorner = (left: number, top: number) =>
    [0, 3, 6].every((at) => dark.has(`${left + at} ${top}`) && dark.has(`${left} ${top + at}`)) &&
    !dark.has(`${left + 1} ${top + 1}`) &&
    dark.has(`${left + 3} ${top + 3}`)
  const far = size - 7
  assert.deepEqual(
    [isCorner(0, 0), isCorner(far, 0), isCorner(0, far), isCorner(far, far)],
    [true, true, true, false],
  )
})
