import { notBuilt } from '../../not-built.ts'
import type { BenchRows } from '../../types/bring.ts'

/** A page of a table in the place; a parquet’s is read by the bench’s Python. */
export async function rowsOnBench(
  experiment: string,
  path: string,
  from: number,
  count: number,
): Promise<BenchRows> {
  return notBuilt('rows of a table', experiment, path, from, count)
}
