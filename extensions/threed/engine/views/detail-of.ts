import { notBuilt } from '../not-built.ts'
import type { ThreedModel } from '../types/model.ts'
import type { ModelDetail } from '../types/views.ts'

export function detailOf(model: ThreedModel): ModelDetail {
  return notBuilt('detailOf', model)
}
