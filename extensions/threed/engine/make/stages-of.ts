import { notBuilt } from '../not-built.ts'
import type { MakeContext, StageKit } from '../types/make.ts'

export interface StagedMake {
  /** The model’s. */
  id: string
  task: string
  signal: AbortSignal
  /** US dollars spent before, on a make that is taken up again. */
  spentBefore?: number
}

/** What the stages of a make are told to. */
export function stagesOf(ctx: MakeContext, make: StagedMake): StageKit {
  return notBuilt('stagesOf', ctx, make)
}
