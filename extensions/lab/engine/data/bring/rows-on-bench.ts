import { join } from 'node:path'
import { badInput, isRecord, missing, TessaryError } from '#packages/contracts'
import { theBench } from '../../bench/bench.ts'
import { fileRows } from '../../cards/file-rows.ts'
import { readInPlace } from '../../places/file-in-place.ts'
import { pileFor } from '../../places/workspace.ts'
import type { BenchRows } from '../../types/bring.ts'
import { lastObject, runBenchCode } from './bench-code.ts'

const TABLE = /\.(?:csv|tsv|jsonl|parquet)$/i

/** A page of a table in the place; a parquet’s is read by the bench’s Python. */
export async function rowsOnBench(
  experiment: string,
  path: string,
  from: number,
  count: number,
): Promise<BenchRows> {
  const pile = pileFor(experiment)
  if (!TABLE.test(path)) {
    throw badInput(
      `${path} isn’t a table: its rows are read from a .csv, .tsv, .jsonl or .parquet.`,
    )
  }
  if (!readInPlace(pile, path, 0)) throw missing(`There is no ${path} in the place.`)
  const page = fileRows(join(pile, path), from, count)
  if (page) return page
  if (!theBench().ready()) {
    throw new TessaryError(
      'Python isn’t ready yet: a parquet’s rows are read by the bench’s Python.',
      { status: 409 },
    )
  }

  const args = [join(pile, path), String(from), String(count)]
  const { lines, failure } = await runBenchCode(experiment, 'rows.py', args)
  const answer = failure === undefined ? lastObject(lines) : undefined
  if (!isRecord(answer)) {
    throw new TessaryError(`${path}’s rows weren’t read: ${failure ?? 'exit 0'}.`)
  }
  return {
    cols: Array.isArray(answer.cols) ? answer.cols : [],
    rows: Array.isArray(answer.rows) ? answer.rows : [],
    from: typeof answer.from === 'number' ? answer.from : from,
    total: typeof answer.total === 'number' ? answer.total : null,
  }
}
