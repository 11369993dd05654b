import { TessaryError } from '#packages/contracts'
import { mustModel } from '../models/records.ts'
import { threed } from '../models/threed.ts'
import type { ThreedModel } from '../types/model.ts'

/**
 * A model with the path of the GLB of its version in use. Whoever draws or writes it has to begin at once:
 * another may be put in use as soon as somebody waits. Throws 409 when it has none.
 */
export function modelInUse(id: string): ThreedModel & { glb: string } {
  const model = mustModel(id)
  const { files } = threed()
  const file = `${model.folder}/model.glb`
  if (!model.current || !files.exists(file)) {
    throw new TessaryError(`“${model.name}” has no model yet.`, { status: 409 })
  }
  return { ...model, glb: files.path(file) }
}
