import { notBuilt } from '../not-built.ts'
import type { ThreedModel } from '../types/model.ts'
import type { MakeCard } from '../types/views.ts'

/** The card of a model’s last make. Asked again and again meanwhile, so it opens no GLB. */
export function threedCard(model: ThreedModel): MakeCard | undefined {
  return notBuilt('threedCard', model)
}
