import { notBuilt } from '../not-built.ts'
import type { LighterModel } from '../types/glb.ts'

/** The same model with about so many triangles, worked out on a thread. Throws 409 without any. */
export async function lighter(glb: Uint8Array, triangles: number): Promise<LighterModel> {
  return notBuilt('lighter', glb, triangles)
}
