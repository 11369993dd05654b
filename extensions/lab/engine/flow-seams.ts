import { outPath, recordPath } from './places/records.ts'
import { pileFor } from './places/workspace.ts'
import { OWN_BENCH, useBenchRuns } from './runs/bench-runs.ts'
import { useLab } from './state/lab.ts'
import type { BenchRuns } from './types/runs.ts'

/** What a recorded day reaches the Lab through. */
export const flowSeams = {
  useLab,
  /** Has files and snippets run there; with null on the real one again. */
  useBench: (bench: unknown) => useBenchRuns((bench as BenchRuns | null) ?? undefined),
  realBench: OWN_BENCH as unknown,
  pileFor,
  recordPath,
  outPath,
}
