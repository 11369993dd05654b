import { notBuilt } from '../not-built.ts'
import type { GlbDocument } from '../types/glb.ts'

export function writeGlb(document: GlbDocument): Buffer {
  return notBuilt('writeGlb', document)
}
