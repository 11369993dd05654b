import { writeFile } from 'node:fs/promises'
import type { DataRow } from '../../../types/bring.ts'
import type { Bringing } from '../bringing.ts'
import { putIn } from '../put-in.ts'
import { tablePieces } from './table-pieces.ts'
import { toParquet } from './to-parquet.ts'

export type TableFormat = 'parquet' | 'csv' | 'json'

/** Writes rows as a table into `in/`; gives its path. What can’t become parquet stays JSON. */
export async function writeTable(
  bringing: Pick<Bringing, 'experiment' | 'run'>,
  { name, format, columns }: { name: string; format: TableFormat; columns: string[] },
  rows: DataRow[],
): Promise<string> {
  const { experiment, run } = bringing
  const ending = format === 'csv' ? 'csv' : 'json'
  const path = await putIn(experiment, `in/${name}.${ending}`, (draft) =>
    writeFile(draft, tablePieces(ending, columns, rows), { signal: run.signal }),
  )
  return format === 'parquet' ? toParquet(bringing, path, `in/${name}.parquet`) : path
}
