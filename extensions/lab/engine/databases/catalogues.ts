import type { SchemaTable } from '../types/schemas.ts'
import type { CatalogueRow } from './catalogue-rows.ts'
import { clickhouseSchema } from './clickhouse-schema.ts'
import { duckdbSchema } from './duckdb-schema.ts'
import { postgresqlSchema } from './postgresql-schema.ts'
import { sqliteColumns } from './sqlite-columns.ts'
import { sqliteSchema } from './sqlite-schema.ts'

/** How a database tells its schema. */
interface Catalogue {
  /** Its queries, each shorter than a terminal’s line. */
  lines: string[]
  /** Makes the tables of their answers. */
  tables(...answers: CatalogueRow[][]): SchemaTable[]
  /** Where it was read from, in words. */
  from: string
  /** It doesn’t tell how many rows its tables have. */
  counts?: true
}

export const CATALOGUES: Record<string, Catalogue> = {
  sqlite: {
    lines: [
      sqliteColumns("t.type IN ('table', 'view')"),
      `SELECT t.name AS tbl, f.id AS id, f."table" AS to_table, f."from" AS "from", f."to" AS "to", f.on_delete AS on_delete FROM sqlite_master t JOIN pragma_foreign_key_list(t.name) f WHERE t.type = 'table' ORDER BY t.rowid, f.id, f.seq;`,
      // A primary key’s own index tells nothing more; -2 is an expression.
      `SELECT t.name AS tbl, i.name AS name, i."unique" AS "unique", c.name AS col, CASE c.cid WHEN -2 THEN x.sql END AS sql FROM sqlite_master t JOIN pragma_index_list(t.name) i JOIN pragma_index_info(i.name) c LEFT JOIN sqlite_master x ON x.type = 'index' AND x.name = i.name WHERE t.type = 'table' AND i.origin <> 'pk' ORDER BY t.rowid, i.seq DESC, c.seqno;`,
    ],
    tables: sqliteSchema,
    from: 'Read from SQLite’s sqlite_master and its pragmas · rows counted',
    counts: true,
  },
  duckdb: {
    lines: [
      `SELECT schema_name AS sch, table_name AS tbl, column_name AS "name", data_type AS "type", CAST(is_nullable AS VARCHAR) AS nullable FROM duckdb_columns() WHERE database_name = current_database() AND NOT internal ORDER BY schema_name <> 'main', schema_name, table_oid, column_index;`,
      `SELECT schema_name AS sch, view_name AS tbl FROM duckdb_views() WHERE database_name = current_database() AND NOT internal;`,
      // Before 1.2 it has no names and targets: the outer columns of these names then stand in.
      `SELECT c.* FROM (SELECT NULL AS constraint_name, NULL AS referenced_table, NULL AS referenced_column_names), LATERAL (SELECT schema_name AS sch, table_name AS tbl, constraint_type AS kind, CAST(to_json(constraint_column_names) AS VARCHAR) AS cols, constraint_name AS "name", referenced_table AS to_tbl, CAST(to_json(referenced_column_names) AS VARCHAR) AS to_cols, constraint_text AS "text" FROM duckdb_constraints() WHERE database_name = current_database() AND constraint_type IN ('PRIMARY KEY', 'UNIQUE', 'FOREIGN KEY')) c ORDER BY kind DESC, sch, tbl, cols;`,
      `SELECT schema_name AS sch, table_name AS tbl, index_name AS "name", sql, is_unique AS uniq FROM duckdb_indexes() WHERE database_name = current_database() ORDER BY index_oid;`,
    ],
    tables: duckdbSchema,
    from: 'Read from DuckDB’s own tables, such as duckdb_columns() · rows counted',
    counts: true,
  },
  postgresql: {
    lines: [
      `SELECT n.nspname AS sch, c.relname AS tbl, c.relkind AS kind, c.reltuples::bigint AS est, a.attname AS name, format_type(a.atttypid, a.atttypmod) AS type, a.attnotnull AS nn FROM pg_class c JOIN pg_namespace n ON n.oid = c.relnamespace JOIN pg_attribute a ON a.attrelid = c.oid WHERE c.relkind IN ('r', 'p', 'f', 'v', 'm') AND a.attnum > 0 AND NOT a.attisdropped AND ${ownSchemas()} ORDER BY n.nspname <> 'public', n.nspname, c.relname, a.attnum;`,
      `SELECT n.nspname AS sch, c.relname AS tbl, k.contype AS kind, ${keyColumns('conrelid', 'conkey')} AS cols, k.conname AS name, m.nspname AS to_sch, t.relname AS to_tbl, ${keyColumns('confrelid', 'confkey')} AS to_cols, k.confdeltype AS del FROM pg_constraint k JOIN pg_class c ON c.oid = k.conrelid JOIN pg_namespace n ON n.oid = c.relnamespace LEFT JOIN pg_class t ON t.oid = k.confrelid LEFT JOIN pg_namespace m ON m.oid = t.relnamespace WHERE k.contype IN ('p', 'f') AND ${ownSchemas()} ORDER BY k.oid;`,
      `SELECT n.nspname AS sch, c.relname AS tbl, x.relname AS name, to_json(ARRAY(SELECT coalesce(a.attname::text, pg_get_indexdef(i.indexrelid, s, true)) FROM generate_series(1, i.indnkeyatts) s LEFT JOIN pg_attribute a ON a.attrelid = c.oid AND a.attnum = i.indkey[s - 1] ORDER BY s)) AS cols, i.indisunique AS uniq FROM pg_index i JOIN pg_class c ON c.oid = i.indrelid JOIN pg_class x ON x.oid = i.indexrelid JOIN pg_namespace n ON n.oid = c.relnamespace WHERE NOT i.indisprimary AND ${ownSchemas()} ORDER BY x.oid;`,
    ],
    tables: postgresqlSchema,
    from: 'Read from PostgreSQL’s pg_catalog · rows as it last estimated them',
  },
  clickhouse: {
    lines: [
      `SELECT t.database AS sch, currentDatabase() AS own, t.name AS tbl, t.engine AS engine, t.total_rows AS est, c.name AS name, c.type AS type, t.primary_key AS pkey FROM system.tables AS t INNER JOIN system.columns AS c ON c.database = t.database AND c.table = t.name WHERE t.database NOT IN ('system', 'INFORMATION_SCHEMA', 'information_schema') AND NOT startsWith(t.name, '.inner') ORDER BY t.database, t.name, c.position;`,
    ],
    tables: clickhouseSchema,
    from: 'Read from ClickHouse’s system.tables and system.columns · rows as they tell them',
  },
}

function ownSchemas() {
  return "n.nspname !~ '^pg_' AND n.nspname <> 'information_schema'"
}

/** The names of a constraint’s columns, in the key’s order. */
function keyColumns(table: string, key: string) {
  return `to_json(ARRAY(SELECT a.attname FROM unnest(k.${key}) WITH ORDINALITY u(num, at) JOIN pg_attribute a ON a.attrelid = k.${table} AND a.attnum = u.num ORDER BY u.at))`
}
