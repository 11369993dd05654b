import type { LighterModel } from '../types/glb.ts'
import { bufferOf, onGlbThread } from './on-glb-thread.ts'

/** The same model with about so many triangles, worked out on a thread. Throws 409 without any. */
export async function lighter(glb: Uint8Array, triangles: number): Promise<LighterModel> {
  const model = await onGlbThread('fewerTriangles', glb, triangles)
  return { ...model, glb: bufferOf(model.glb) }
}
