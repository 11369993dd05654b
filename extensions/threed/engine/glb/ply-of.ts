import { notBuilt } from '../not-built.ts'

/** A model’s triangles as a binary PLY, worked out on a thread. */
export async function plyOf(glb: Uint8Array): Promise<Buffer> {
  return notBuilt('plyOf', glb)
}
