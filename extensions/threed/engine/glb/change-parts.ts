import type { PartChange } from '#packages/parts/src/threed/messages.ts'
import { notBuilt } from '../not-built.ts'
import type { ChangedParts, PlacedPicture } from '../types/glb.ts'

/** Changes materials and lays pictures on the surface, on a thread. */
export async function changeParts(
  glb: Uint8Array,
  changes: PartChange[],
  pictures: PlacedPicture[] = [],
): Promise<ChangedParts> {
  return notBuilt('changeParts', glb, changes, pictures)
}
