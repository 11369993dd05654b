import type { FunctionContext } from '#packages/contracts'
import { notBuilt } from '../not-built.ts'
import type { HandChanges } from '../types/changes.ts'
import type { ChangedModel } from './add-version.ts'

/** Keeps what was changed by hand: parts, and pictures laid on the surface. */
export async function keepParts(
  ctx: FunctionContext,
  changes: HandChanges,
): Promise<ChangedModel & { line: string }> {
  return notBuilt('keepParts', ctx, changes)
}
