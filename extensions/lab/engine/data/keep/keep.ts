import { notBuilt } from '../../not-built.ts'
import type { KeepAsk, Kept } from '../../types/keep.ts'

/** Puts a model, a step, a table or a tool of an experiment onto its shelf. */
export async function keep(experiment: string, ask: KeepAsk): Promise<Kept> {
  return notBuilt('keeping what works', experiment, ask)
}
