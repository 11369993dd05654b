import type { Run } from '#packages/contracts'
import { notBuilt } from '../not-built.ts'

/** The runs of the home as the recording ended; none where it holds no home. Never rejects. */
export async function homeRuns(dir: string): Promise<Run[]> {
  return notBuilt('homeRuns', dir)
}
