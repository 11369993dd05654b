import { notBuilt } from '../state/not-built.ts'
import type { MadeBy, Making } from '../types/conversion.ts'
import type { ModelTo } from '../ways/formats.ts'

/** Has the 3D app write a GLB as another kind. */
export async function makeModel(making: Making, options: { to: ModelTo }): Promise<MadeBy> {
  return notBuilt('makeModel', making, options)
}

/** Whether the 3D app is here to export. */
export function modelCan(): boolean {
  return notBuilt('modelCan')
}
