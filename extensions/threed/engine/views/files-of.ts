import { notBuilt } from '../not-built.ts'
import type { ThreedModel } from '../types/model.ts'
import type { ModelFiles } from '../types/views.ts'

/** Where a model’s files are; Design links to them. */
export function filesOf(model: ThreedModel): ModelFiles {
  return notBuilt('filesOf', model)
}
