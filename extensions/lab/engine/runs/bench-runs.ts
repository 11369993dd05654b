import { notBuilt } from '../state/not-built.ts'
import type { BenchRuns, RunOptions, RunRecord, SnippetOutcome } from '../types/runs.ts'

/** Has files and snippets run elsewhere, as a recorded day does; without it on the bench again. */
export function useBenchRuns(bench?: BenchRuns) {
  return notBuilt('useBenchRuns', bench)
}

/** Runs a Python file of an experiment to its end. A run that fails is answered too. */
export async function runFile(
  experiment: string,
  file: string,
  args: string[] = [],
  options: RunOptions = {},
): Promise<RunRecord> {
  return notBuilt('runFile', experiment, file, args, options)
}

/** Runs a piece of Python, and gives what its last expression is. */
export async function runSnippet(
  experiment: string,
  code: string,
  options: RunOptions = {},
): Promise<SnippetOutcome> {
  return notBuilt('runSnippet', experiment, code, options)
}
