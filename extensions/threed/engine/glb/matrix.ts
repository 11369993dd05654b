import type { GltfNode } from '../types/glb.ts'

/** 16 numbers, column by column. */
export type Matrix = readonly number[]

export const IDENTITY: Matrix = [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1]

/** Where a node stands within its parent. */
export function local({ matrix, translation, rotation, scale }: GltfNode): Matrix {
  if (matrix?.length === 16) return matrix
  const [tx = 0, ty = 0, tz = 0] = translation ?? []
  const [x = 0, y = 0, z = 0, w = 1] = rotation ?? []
  const [sx = 1, sy = 1, sz = 1] = scale ?? []
  return [
    [(1 - 2 * (y * y + z * z)) * sx, 2 * (x * y + z * w) * sx, 2 * (x * z - y * w) * sx, 0],
    [2 * (x * y - z * w) * sy, (1 - 2 * (x * x + z * z)) * sy, 2 * (y * z + x * w) * sy, 0],
    [2 * (x * z + y * w) * sz, 2 * (y * z - x * w) * sz, (1 - 2 * (x * x + y * y)) * sz, 0],
    [tx, ty, tz, 1],
  ].flat()
}

export function mul(a: Matrix, b: Matrix): Matrix {
  return IDENTITY.map((_, place) => {
    const row = place % 4
    const column = place - row
    return [0, 1, 2, 3].reduce(
      (sum, step) => sum + (a[step * 4 + row] ?? 0) * (b[column + step] ?? 0),
      0,
    )
  })
}
