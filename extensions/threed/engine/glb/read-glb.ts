import { notBuilt } from '../not-built.ts'
import type { GlbDocument } from '../types/glb.ts'

/** Throws 409 for what is no GLB, damaged, compressed, or has its data elsewhere. */
export function readGlb(bytes: Uint8Array): GlbDocument {
  return notBuilt('readGlb', bytes)
}
