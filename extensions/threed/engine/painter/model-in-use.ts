import { TessaryError } from '#packages/contracts'
import { mustModel } from '../models/records.ts'
import { threed } from '../models/threed.ts'
import type { ThreedModel } from '../types/model.ts'

/**
 * A model with the GLB of its version in use, read in one step: another may be put in use as soon as
 * somebody waits. Throws 409 when it has none.
 */
export function modelInUse(id: string): ThreedModel & { glb: Buffer } {
  const model = mustModel(id)
  const glb = model.current ? threed().files.readBytes(`${model.folder}/model.glb`) : null
  if (!glb) throw new TessaryError(`“${model.name}” has no model yet.`, { status: 409 })
  return { ...model, glb }
}
