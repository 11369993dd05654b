import { notBuilt } from '../state/not-built.ts'
import type { RunOptions, StartedRun } from '../types/runs.ts'

/** Starts a Python file, and answers as soon as it has its number. */
export async function startFile(
  experiment: string,
  file: string,
  args: string[] = [],
  options: RunOptions = {},
): Promise<StartedRun> {
  return notBuilt('startFile', experiment, file, args, options)
}
