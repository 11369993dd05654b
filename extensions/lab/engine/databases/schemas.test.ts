import assert from 'node:assert/strict'
import { test } from 'node:test'
import { clickhouseSchema } from './clickhouse-schema.ts'
import { duckdbSchema } from './duckdb-schema.ts'
import { indexColumns } from './index-columns.ts'
import { listOf } from './row-values.ts'

for (const [text, items] of [
  ['["a, b","c"]', ['a, b', 'c']],
  ['[a, b]', ['a', 'b']],
  ["['x,y', z, 'it''s']", ['x,y', 'z', "it's"]],
  ['[]', []],
  ['', []],
] as const) {
  test(`the list ${text}`, () => assert.deepEqual(listOf(text), items))
}

for (const [sql, columns] of [
  ['CREATE INDEX i ON t (lower(name), "Id")', ['lower(name)', 'Id']],
  ['create unique index "on x(" on "odd (t)"(a, f(b, \',\'), "c""d")', ['a', "f(b, ',')", 'c"d']],
  ['CREATE INDEX i', []],
] as const) {
  test(`the columns of ${sql}`, () => assert.deepEqual(indexColumns(sql), columns))
}

test('a foreign key of DuckDB before 1.2 is read from its text', () => {
  const column = { sch: 's', name: 'id', type: 'INTEGER', nullable: 'true' }
  const [table] = duckdbSchema(
    [
      { ...column, tbl: 'kid' },
      { ...column, tbl: 'p t' },
    ],
    [],
    [
      {
        sch: 's',
        tbl: 'kid',
        kind: 'FOREIGN KEY',
        cols: '["id"]',
        name: null,
        to_tbl: null,
        text: 'FOREIGN KEY (id) REFERENCES s."p t"(id)',
      },
      { sch: 's', tbl: 'kid', kind: 'UNIQUE', cols: '["id"]', name: null },
    ],
    [],
  )
  assert.deepEqual(table?.foreignKeys, [
    {
      name: 's.kid_id_fkey',
      tableFrom: 's.kid',
      columnsFrom: ['id'],
      tableTo: 's.p t',
      columnsTo: ['id'],
      onDelete: 'no action',
    },
  ])
  assert.deepEqual(table?.indexes, [{ name: 's.kid_id_key', columns: ['id'], isUnique: true }])
})

test('ClickHouse’s key keeps its columns, and no expressions', () => {
  const table = { sch: 'default', own: 'default', tbl: 't', engine: 'MergeTree', est: '7' }
  const pkey = 'toDate(ts), `id`'
  assert.deepEqual(
    clickhouseSchema([
      { ...table, name: 'ts', type: 'Nullable(DateTime)', pkey },
      { ...table, name: 'id', type: 'UInt64', pkey },
      { ...table, sch: 'logs', engine: 'View', name: 'id', type: 'UInt64', pkey: '' },
    ]).map(({ name, schema, kind, columns, rows }) => ({ name, schema, kind, columns, rows })),
    [
      {
        name: 't',
        schema: undefined,
        kind: undefined,
        columns: [
          { name: 'ts', type: 'Nullable(DateTime)', primaryKey: false, notNull: false },
          { name: 'id', type: 'UInt64', primaryKey: true, notNull: true },
        ],
        rows: 7,
      },
      {
        name: 'logs.t',
        schema: 'logs',
        kind: 'view',
        columns: [{ name: 'id', type: 'UInt64', primaryKey: false, notNull: true }],
        rows: undefined,
      },
    ],
  )
})
