import { readFileSync } from 'node:fs'
import { TessaryError } from '#packages/contracts'
import { mustModel } from '../models/records.ts'
import { modelInUse } from '../painter/model-in-use.ts'
import type { ThreedModel } from '../types/model.ts'

/** A model with the GLB in use. Throws 409 while it is being made, and when it has none. */
export function modelToChange(id: string): ThreedModel & { glb: Buffer } {
  const { name, state } = mustModel(id)
  if (state === 'making') {
    const line = `“${name}” is being made. Change it once it’s ready.`
    throw new TessaryError(line, { status: 409 })
  }
  const model = modelInUse(id)
  return { ...model, glb: readFileSync(model.glb) }
}
