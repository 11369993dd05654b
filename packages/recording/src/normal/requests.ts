import { notBuilt } from '../not-built.ts'
import type {
  BenchRequest,
  ExecRequest,
  FetchRequest,
  NormaliseOptions,
  SpawnRequest,
} from '../types/index.ts'

/** Reads a request’s body from a copy. Throws for what isn’t a web address. */
export async function normaliseFetch(
  input: string | URL | Request,
  init: RequestInit | undefined,
  options: NormaliseOptions,
): Promise<FetchRequest> {
  return notBuilt('normaliseFetch', input, init, options)
}

export function execRequest(
  command: string,
  args: string[],
  run: { input?: string; cwd?: string },
  options: NormaliseOptions,
): ExecRequest {
  return notBuilt('execRequest', command, args, run, options)
}

export function spawnRequest(
  command: string,
  args: string[],
  run: { input?: string; plain?: boolean; lines?: string | RegExp },
  options: NormaliseOptions,
): SpawnRequest {
  return notBuilt('spawnRequest', command, args, run, options)
}

export function benchRequest(run: BenchRequest, options: NormaliseOptions): BenchRequest {
  return notBuilt('benchRequest', run, options)
}
