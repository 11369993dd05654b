import { notBuilt } from '../../not-built.ts'
import type { DataColumn, DataRow } from '../../types/bring.ts'

/** The rows’ columns in the order first seen, with what their values are. */
export function columnsOf(rows: Iterable<DataRow>): DataColumn[] {
  return notBuilt('columns of rows', rows)
}
