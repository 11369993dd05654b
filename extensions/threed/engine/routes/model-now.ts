import { getModel, mustModel } from '../models/records.ts'
import type { ThreedModel } from '../types/model.ts'

/** A model, found also where the person has just renamed its folder; undefined when there is none. */
export function modelNow(id: string): ThreedModel | undefined {
  return getModel(id) && mustModel(id)
}
