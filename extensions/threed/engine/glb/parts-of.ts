import { notBuilt } from '../not-built.ts'
import type { GltfJson, ModelPart } from '../types/glb.ts'

/** A model’s parts: its materials, each by a name that says something. */
export function partsOf(json: GltfJson): ModelPart[] {
  return notBuilt('partsOf', json)
}
