import type { FunctionContext } from '#packages/contracts'
import { notBuilt } from '../not-built.ts'
import type { LighterOffer, LighterTarget } from '../types/changes.ts'
import type { ChangedModel } from './add-version.ts'

/** Undefined for a model that has few triangles, or none that we know of. */
export function lighterOf(triangles: number | undefined): LighterOffer | undefined {
  return notBuilt('lighterOf', triangles)
}

export async function makeLighter(
  ctx: FunctionContext,
  ask: { model: string; target: LighterTarget },
): Promise<ChangedModel & { line: string }> {
  return notBuilt('makeLighter', ctx, ask)
}
