import type { PartChange } from '#packages/parts/src/threed/messages.ts'
import type { ChangedParts, PlacedPicture } from '../types/glb.ts'
import { bufferOf, onGlbThread } from './on-glb-thread.ts'

/** Changes materials and lays pictures on the surface, on a thread. */
export async function changeParts(
  glb: Uint8Array,
  changes: PartChange[],
  pictures: PlacedPicture[] = [],
): Promise<ChangedParts> {
  const model = await onGlbThread('withParts', glb, changes, pictures)
  return { ...model, glb: bufferOf(model.glb) }
}
