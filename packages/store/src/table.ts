import type { DatabaseSync } from 'node:sqlite'
import { changeFiles, inTransaction, preparing, quoted } from './database.ts'
import type { AnyRow, Row, SqlValue, Table, TableSpec } from './types.ts'

/**
 * Makes the table where it is missing, and the columns and indexes that it lacks. `changed` is
 * told of every change made through the table.
 */
export function makeTable<R extends Row = AnyRow>(
  database: DatabaseSync,
  name: string,
  spec: TableSpec<R>,
  changed = () => {},
): Table<R> {
  const table = quoted(name)
  makeColumns(database, name, spec)

  const prepare = preparing(database)
  const fields = ['id', ...spec.cols, 'json'].map(quoted)
  const updates = fields.slice(1).map((field) => `${field} = excluded.${field}`)
  const upsert = database.prepare(
    `insert into ${table} (${fields}) values (${fields.map(() => '?')})
     on conflict (id) do update set ${updates}`,
  )
  const one = database.prepare(`select json from ${table} where id = ?`)
  const remove = database.prepare(`delete from ${table} where id = ?`)
  const own = (text: string) => prepare(text.replace(/@t\b/g, () => table))

  function find(
    where = '1=1',
    params: readonly SqlValue[] = [],
    order = 'rowid desc',
    limit = 1000,
  ) {
    return prepare(`select json from ${table} where ${where} order by ${order} limit ?`)
      .all(...params.map(asInteger), asInteger(limit))
      .map(({ json }) => JSON.parse(String(json)) as R)
  }

  return {
    name,
    get(id) {
      const stored = one.get(id)
      return stored ? (JSON.parse(String(stored.json)) as R) : null
    },
    put(row) {
      const columns = spec.cols.map((column) => columnValue(Reflect.get(row, column)))
      upsert.run(row.id, ...columns, JSON.stringify(row))
      changed()
      return row
    },
    del(id) {
      remove.run(id)
      changed()
    },
    all: (where, params) => find(where, params, 'rowid', -1),
    find,
    count(where = '1=1', params = []) {
      const statement = prepare(`select count(*) as n from ${table} where ${where}`)
      return Number(statement.get(...params.map(asInteger))?.n)
    },
    sql: <T>(text: string, ...params: SqlValue[]) => own(text).all(...params.map(asInteger)) as T[],
    run(text, ...params) {
      own(text).run(...params.map(asInteger))
      changed()
    },
    clear() {
      prepare(`delete from ${table}`).run()
      changed()
    },
    batch: (work) => inTransaction(database, work),
    changeFiles: (change) => changeFiles(database, change),
  }
}

/** A column that the spec no longer names stays as it is. */
function makeColumns(database: DatabaseSync, name: string, { cols, also = [] }: TableSpec<Row>) {
  const table = quoted(name)
  const columns = cols.map((column) => `${quoted(column)} text, `).join('')
  database.exec(
    `create table if not exists ${table} (id text primary key, ${columns}json text not null)`,
  )
  const existing = database.prepare(`pragma table_info(${table})`).all()
  for (const column of cols) {
    if (existing.some(({ name }) => name === column)) continue
    database.exec(`alter table ${table} add column ${quoted(column)} text`)
  }
  const indexes = [
    ...cols.map((column) => [column, quoted(column)]),
    ...also.map((sql, at) => [`x${at}`, sql]),
  ]
  for (const [ending, sql = ''] of indexes) {
    const [what, where] = sql.split(/\s+where\s+/)
    const rows = where ? `(${what}) where ${where}` : `(${what})`
    // SQLite lets no index have a table’s name, and “notes_tags” could be one beside “notes”.
    database.exec(`create index if not exists ${quoted(`${name}.${ending}`)} on ${table} ${rows}`)
  }
}

/** A field as its column holds it; SQLite turns numbers into text. */
function columnValue(value: unknown): SqlValue {
  if (value === undefined || value === null) return null
  if (typeof value === 'number') return asInteger(value)
  return typeof value === 'object' ? JSON.stringify(value) : String(value)
}

/** node:sqlite binds every number as a fraction, which a text column would keep as "5.0". */
function asInteger(value: SqlValue) {
  return Number.isSafeInteger(value) ? BigInt(value as number) : value
}
