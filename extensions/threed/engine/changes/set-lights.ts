import { lightsOf } from '../models/lights-of.ts'
import { changeModel } from '../models/records.ts'
import type { ThreedModel } from '../types/model.ts'

/** Lights a model anew; what isn’t given stays. */
export function setLights(id: string, lights: unknown): ThreedModel {
  return changeModel(id, (model) => ({ lights: lightsOf(lights, model.lights) }))
}
