import { notBuilt } from '../not-built.ts'
import type { ModelVersion, ThreedModel } from '../types/model.ts'

/** What a change says of its version; number, time and the GLB’s facts are added. */
export type NewVersion = Omit<ModelVersion, 'n' | 'at' | 'triangles' | 'bytes'>

export interface ChangedModel {
  model: ThreedModel
  version: ModelVersion
}

/** Keeps a GLB as the next version and puts it in use. */
export function addVersion(id: string, glb: Uint8Array, version: NewVersion): ChangedModel {
  return notBuilt('addVersion', id, glb, version)
}
