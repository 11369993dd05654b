import { notBuilt } from '../not-built.ts'
import type { PlayConfig } from '../types/index.ts'

/** Plays the recorded run that these arguments ask for. Answers its exit code. */
export async function playRun(config: PlayConfig, args: string[]): Promise<number> {
  return notBuilt('playRun', config, args)
}
