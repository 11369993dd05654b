import { notBuilt } from '../state/not-built.ts'
import type { FencedProgram, Program } from '../types/bench.ts'

/** The program of an experiment’s Python card, behind the same wall as a run. */
export async function fenceCard(
  experiment: string,
  pile: string,
  program: Program,
): Promise<FencedProgram> {
  return notBuilt('fenceCard', experiment, pile, program)
}
