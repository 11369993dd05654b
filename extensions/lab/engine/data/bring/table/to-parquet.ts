import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { messageOf } from '#packages/contracts'
import { theBench } from '../../../bench/bench.ts'
import { readInPlace } from '../../../places/file-in-place.ts'
import { pileFor } from '../../../places/workspace.ts'
import { type BenchCodeEnd, runBenchCode } from '../bench-code.ts'
import type { Bringing } from '../bringing.ts'
import { freePath } from '../free-path.ts'

/** Has the bench’s Python make parquet of a JSON table in the place; gives the path of what is there then. */
export async function toParquet(
  { experiment, run }: Pick<Bringing, 'experiment' | 'run'>,
  json: string,
  path: string,
): Promise<string> {
  if (!theBench().ready()) {
    run.line('Python isn’t ready yet: kept as JSON; it can become parquet once Python is ready.')
    return json
  }
  const pile = pileFor(experiment)
  const parquet = freePath(pile, path)
  const files = [join(pile, json), join(pile, parquet)]
  const { failure } = await runBenchCode(experiment, 'convert.py', files, run.signal).catch(
    (error): BenchCodeEnd => ({ lines: [], failure: messageOf(error) }),
  )
  run.signal.throwIfAborted()
  if (failure === undefined && readInPlace(pile, parquet, 0)) {
    rmSync(join(pile, json), { force: true })
    return parquet
  }
  run.line(`Couldn’t make parquet (${failure ?? 'exit 0'}): kept as JSON.`, true)
  return json
}
