import { notBuilt } from '../state/not-built.ts'
import type { BenchEnv } from '../types/bench.ts'

/** The packages that a folder’s record names, one a line in `requirements.txt`. */
export function readReqs(pile: string): string[] {
  return notBuilt('readReqs', pile)
}

/** The environment with the folder’s packages. Waits for the bench; throws 409 when it isn’t ready. */
export async function envFor(pile: string): Promise<BenchEnv> {
  return notBuilt('envFor', pile)
}

/** The one that files and snippets start in, which may be a Python from elsewhere. */
export async function runEnv(pile: string): Promise<BenchEnv> {
  return notBuilt('runEnv', pile)
}
