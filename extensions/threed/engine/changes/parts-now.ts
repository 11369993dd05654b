import { notBuilt } from '../not-built.ts'
import type { ModelPart } from '../types/glb.ts'
import type { ThreedModel } from '../types/model.ts'

/** The parts of the version in use, read from the JSON of its GLB alone. */
export function partsNow(model: ThreedModel): ModelPart[] {
  return notBuilt('partsNow', model)
}
