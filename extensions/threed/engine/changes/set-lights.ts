import { notBuilt } from '../not-built.ts'
import type { ThreedModel } from '../types/model.ts'

/** Lights a model anew; what isn’t given stays. */
export function setLights(id: string, lights: unknown): ThreedModel {
  return notBuilt('setLights', id, lights)
}
