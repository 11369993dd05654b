import { present } from '#packages/contracts'
import { threed } from '../models/threed.ts'
import type { ThreedModel } from '../types/model.ts'
import type { ModelFiles } from '../types/views.ts'
import { hasFile } from './file-address.ts'
import { stillFile } from './pictures-of.ts'

/** Where a model’s files are; Design links to them. */
export function filesOf(model: ThreedModel): ModelFiles {
  const folder = threed().files.at(model.folder)
  const still = stillFile(model)
  return present({
    folder: folder.root,
    glb: model.current && hasFile(model, 'model.glb') ? folder.path('model.glb') : undefined,
    still: still && folder.path(still),
  })
}
