import { notBuilt } from '../not-built.ts'
import type { RecordConfig } from '../types/index.ts'

/** Runs the helper, passing everything through, and keeps the run. Answers its exit code. */
export async function recordRun(config: RecordConfig, args: string[]): Promise<number> {
  return notBuilt('recordRun', config, args)
}
