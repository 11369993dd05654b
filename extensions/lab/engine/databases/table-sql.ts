import type { SchemaTable } from '../types/schemas.ts'

/** A table as the database’s SQL names it. */
export function tableSql(tool: string, { name, schema }: SchemaTable): string {
  if (!schema) return quotedName(tool, name)
  const own = name.slice(schema.length + 1)
  return `${quotedName(tool, schema)}.${quotedName(tool, own)}`
}

/** The line that counts the rows of tables: `n` beside the `nth` that stands with each. */
export function countLine(tool: string, tables: [nth: number, SchemaTable][]): string {
  const counts = tables.map(
    ([nth, table]) => `SELECT ${nth} AS nth, count(*) AS n FROM ${tableSql(tool, table)}`,
  )
  return `${counts.join(' UNION ALL ')};`
}

export function quotedName(tool: string, name: string): string {
  // https://clickhouse.com/docs/sql-reference/syntax#identifiers
  if (tool === 'clickhouse') return `\`${name.replace(/[\\`]/g, '\\$&')}\``
  return `"${name.replaceAll('"', '""')}"`
}
