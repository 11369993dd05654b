import type { Dialect, DialectId } from '../../types/answers.ts'
import { CLICKHOUSE } from './clickhouse.ts'
import { DUCKDB } from './duckdb.ts'
import { POSTGRESQL } from './postgresql.ts'
import { REDIS } from './redis.ts'
import { SQLITE } from './sqlite.ts'

/** How each database’s program is read and asked. */
export const DIALECTS: Record<DialectId, Dialect> = {
  duckdb: DUCKDB,
  sqlite: SQLITE,
  postgresql: POSTGRESQL,
  clickhouse: CLICKHOUSE,
  redis: REDIS,
}
