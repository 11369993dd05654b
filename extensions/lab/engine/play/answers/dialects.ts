import { notBuilt } from '../../not-built.ts'
import type { Dialect, DialectId } from '../../types/answers.ts'
import { SQLITE } from './sqlite.ts'

/** How each database’s program is read and asked. */
export const DIALECTS: Record<DialectId, Dialect> = {
  duckdb: unread('duckdb', 'parquet'),
  sqlite: SQLITE,
  postgresql: unread('postgresql', 'csv'),
  clickhouse: unread('clickhouse', 'parquet'),
  redis: unread('redis', 'csv'),
}

function unread(id: DialectId, keepAs: Dialect['keepAs']): Dialect {
  const no = () => notBuilt(`the answers of ${id}`)
  return { id, keepAs, read: no, describe: no, types: no, keep: no, failure: no }
}
