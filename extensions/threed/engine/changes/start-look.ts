import type { FunctionContext, FunctionResult } from '#packages/contracts'
import { notBuilt } from '../not-built.ts'
import type { LookPrice } from '../types/changes.ts'

export async function priceOfLook(ask: { model: string; photo?: string }): Promise<LookPrice> {
  return notBuilt('priceOfLook', ask)
}

/** Has a model painted anew from a photo, in the background. */
export async function startLook(
  ask: { model: string; photo: string },
  ctx: FunctionContext,
): Promise<FunctionResult> {
  return notBuilt('startLook', ask, ctx)
}
