import type { AnswerCell, AnswerColumn } from './answers.ts'

export interface SchemaColumn {
  name: string
  type: string
  /** The only column of its table’s primary key. */
  primaryKey: boolean
  notNull: boolean
}

export interface ForeignKey {
  name: string
  tableFrom: string
  columnsFrom: string[]
  tableTo: string
  columnsTo: string[]
  onDelete: string
}

export interface SchemaIndex {
  name: string
  columns: string[]
  isUnique: boolean
}

/** A table or view. Outside the usual schema its name is "<schema>.<table>". */
export interface SchemaTable {
  name: string
  schema?: string
  kind?: 'view'
  /** None for a view that is broken. */
  columns: SchemaColumn[]
  foreignKeys: ForeignKey[]
  indexes: SchemaIndex[]
  compositePrimaryKeys: { columns: string[] }[]
  /** Null when they couldn’t be counted. */
  rows?: number | null
  /** `rows` is an estimate. */
  about?: true
}

export interface DbSchema {
  /** The tool’s id, or "drizzle". */
  source: string
  tables: SchemaTable[]
  /** Where it was read from, in words. */
  from: string
  counted: boolean
}

/** A schema while it is read. */
export interface SchemaView {
  tool: string
  phase: 'schema' | 'counts' | 'read' | 'failed'
  schema: DbSchema | null
  failed?: string
}

export interface TableOptions {
  experiment?: string
  from?: number
  count?: number
  /** All rows from `from` on. */
  whole?: boolean
  /** Count them, where the schema has an estimate. */
  exact?: boolean
}

export interface TablePage {
  tool: string
  table: string
  cols: AnswerColumn[]
  rows: AnswerCell[][]
  from: number
  count: number | null
  about: boolean
  whole: boolean
  ms: number
}

export interface Migration {
  tag: string
  when: string
  at: number
  file: string
  sql: string
  /** Whether the open database holds it. */
  state?: 'in' | 'new'
}

/** A Drizzle project in Documents. */
export interface DrizzleProject {
  place: string
  name: string
  dialect: string
  tool?: string
  schemaFiles: string[]
  orm: string
  schema: DbSchema | null
  /** Why there is no schema. */
  none?: string
  snapshot: string | null
  /** The code changed after the snapshot. */
  stale: boolean
  /** By the table’s name. */
  definitions: Record<string, { file: string; lines: [number, number]; text: string }>
  migrations: Migration[]
  migrationsFrom: string
  meta: string
}
