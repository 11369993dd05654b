import { notBuilt } from './not-built.ts'
import type { RunOptions, RunResult } from './types.ts'

/** Runs an outside program with none of the engine’s own keys in its environment. It never throws. */
export async function realExec(
  program: string,
  args: string[],
  options?: RunOptions,
): Promise<RunResult> {
  return notBuilt('realExec', program, args, options)
}
