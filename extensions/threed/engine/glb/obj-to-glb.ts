import type { ObjFiles } from './obj-files.ts'
import { bufferOf, onGlbThread } from './on-glb-thread.ts'

/** One GLB from a Wavefront model with its materials and pictures, worked out on a thread. */
export async function objToGlb(
  files: ObjFiles,
): Promise<{ glb: Buffer; triangles: number; vertices: number }> {
  const model = await onGlbThread('glbOfObjFiles', files)
  return { ...model, glb: bufferOf(model.glb) }
}
