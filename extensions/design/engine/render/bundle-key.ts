import type { Family } from '#packages/parts/src/design/devices.ts'

/** Changes with all that a family’s screens are built from: 40 letters and digits. */
export function keyOf(_dir: string, _family: Family): string {
  throw new Error('not here yet')
}
