import { notBuilt } from '../not-built.ts'
import type { CardOf } from '../types/play.ts'
import type { DbSchema, TableOptions, TablePage } from '../types/schemas.ts'

/** The schema of the database on a card. Read anew only when it may have changed, or `again`. */
export async function readSchema(
  tool: string,
  options: CardOf & { again?: boolean } = {},
): Promise<DbSchema> {
  return notBuilt('a database’s schema', tool, options)
}

/** A page of a table’s rows. */
export async function readTable(
  tool: string,
  table: string,
  options: TableOptions = {},
): Promise<TablePage> {
  return notBuilt('a table’s rows', tool, table, options)
}
