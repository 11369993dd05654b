import { notBuilt } from '../state/not-built.ts'
import type { LaunchedRun, LaunchOptions } from '../types/bench.ts'

/** Starts Python behind the wall; answers once it runs. Throws when it can’t be walled in. */
export async function launch(options: LaunchOptions): Promise<LaunchedRun> {
  return notBuilt('launch', options)
}
