import type { TargetId } from '#packages/parts/src/design/devices.ts'
import type { ScreenBundle } from '../types/rendering.ts'

/** All screens and components of a target’s family, built and started. */
export async function bundleOf(_dir: string, _target: TargetId): Promise<ScreenBundle> {
  throw new Error('not here yet')
}

/** Lets go of all that was built from a folder, and ends its process. */
export function forget(_dir: string) {
  throw new Error('not here yet')
}
