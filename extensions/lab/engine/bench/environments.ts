import { existsSync } from 'node:fs'
import { TessaryError } from '#packages/contracts'
import { pythonIn } from '#packages/sandbox'
import { recordOf } from '../places/records.ts'
import { lab } from '../state/lab.ts'
import type { BenchEnv } from '../types/bench.ts'
import { theBench } from './bench.ts'
import { envWith, plainEnv } from './env-with.ts'
import { readReqs, reqsIn } from './requirements.ts'

/** The environment with the folder’s packages. Waits for the bench; throws 409 when it isn’t ready. */
export async function envFor(pile: string): Promise<BenchEnv> {
  const bench = theBench()
  const record = recordOf(pile)
  await bench.whenReady()
  return envWith(bench.paths, reqsIn(record))
}

/**
 * The one that files and snippets start in, which may be a Python from elsewhere. Throws 409 when its
 * run was stopped before it was there.
 */
export async function runEnv(pile: string, signal?: AbortSignal): Promise<BenchEnv> {
  const dir = lab().options.python ?? process.env.TESSARY_LAB_PYTHON
  const isOther = dir && existsSync(pythonIn(dir)) && !theBench().ready()
  const env = isOther && readReqs(pile).length === 0 ? plainEnv(dir) : await envFor(pile)
  if (signal?.aborted) throw new TessaryError('Not run: it was stopped first.', { status: 409 })
  return env
}
