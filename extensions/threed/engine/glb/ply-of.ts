import { bufferOf, onGlbThread } from './on-glb-thread.ts'

/** A model’s triangles as a binary PLY, worked out on a thread. */
export async function plyOf(glb: Uint8Array): Promise<Buffer> {
  return bufferOf(await onGlbThread('triangleFile', glb))
}
