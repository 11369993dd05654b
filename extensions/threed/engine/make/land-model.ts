import { notBuilt } from '../not-built.ts'
import type { Landing, MakeContext } from '../types/make.ts'
import type { ThreedModel } from '../types/model.ts'

/** Keeps a model that arrived as the next version, and ends its task and run. */
export async function landModel(ctx: MakeContext, landing: Landing): Promise<ThreedModel> {
  return notBuilt('landModel', ctx, landing)
}
