import { perEngine } from '#packages/engine'
import type { BenchRuns, RunOptions, RunRecord, SnippetOutcome } from '../types/runs.ts'
import { runCode } from './run-code.ts'
import { settled } from './settled.ts'
import { startFile } from './start-file.ts'

export const OWN_BENCH: BenchRuns = {
  file: async (...run) => (await startFile(...run)).done,
  snippet: runCode,
}

const seam = perEngine(() => ({ bench: OWN_BENCH }))

/** Has files and snippets run elsewhere, as a recorded day does; without it on the bench again. */
export function useBenchRuns(bench: BenchRuns = OWN_BENCH) {
  seam().bench = bench
}

/** Runs a Python file of an experiment to its end. A run that fails is answered too. */
export async function runFile(
  experiment: string,
  file: string,
  args: string[] = [],
  options: RunOptions = {},
): Promise<RunRecord> {
  const { bench } = seam()
  return settled(await bench.file(experiment, file, args, options), bench)
}

/** Runs a piece of Python, and gives what its last expression is. */
export async function runSnippet(
  experiment: string,
  code: string,
  options: RunOptions = {},
): Promise<SnippetOutcome> {
  const { bench } = seam()
  const outcome = await bench.snippet(experiment, code, options)
  return { ...outcome, record: await settled(outcome.record, bench) }
}
