import { notBuilt } from '../not-built.ts'
import type { BadEnd, MakeContext } from '../types/make.ts'

/** Ends a make that failed or was stopped. At the engine’s close it writes nothing: it is taken up again. */
export function endBadly(ctx: MakeContext, end: BadEnd) {
  notBuilt('endBadly', ctx, end)
}
