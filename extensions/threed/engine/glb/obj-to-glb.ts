import { notBuilt } from '../not-built.ts'

/** Paths on this computer. */
export interface ObjFiles {
  obj: string
  mtl?: string
  /** Where the pictures lie that the MTL names. */
  pictures: string
}

/** One GLB from a Wavefront model with its materials and pictures, worked out on a thread. */
export async function objToGlb(files: ObjFiles): Promise<{ glb: Buffer; triangles: number }> {
  return notBuilt('objToGlb', files)
}
