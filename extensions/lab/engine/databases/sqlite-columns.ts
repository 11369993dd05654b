import { DIALECTS } from '../play/answers/dialects.ts'
import { type CatalogueRow, catalogueRows } from './catalogue-rows.ts'
import { textOf } from './row-values.ts'
import { type RunLines, typeEach } from './typed-lines.ts'

/** The line that asks for the columns of SQLite’s tables and views `t`. */
export function sqliteColumns(where: string): string {
  return `SELECT t.name AS tbl, t.type AS kind, c.name AS name, c.type AS type, c."notnull" AS "notnull", c.pk AS pk FROM sqlite_master t JOIN pragma_table_xinfo(t.name) c WHERE ${where} AND ${OWN} AND c.hidden <> 1 ORDER BY t.rowid, c.cid;`
}

/**
 * The same rows where that line fails. One view does that whose table was dropped, and a table whose
 * module isn’t there: such ones have a row without a column’s name.
 */
export async function readColumnsApart(run: RunLines): Promise<CatalogueRow[]> {
  const [names = [], tables = []] = await run([NAMES, sqliteColumns("t.type = 'table'")])
  const things = Map.groupBy(catalogueRows('sqlite', names), ({ kind }) => kind)
  const isWhole = DIALECTS.sqlite.failure(tables) === undefined
  return [
    ...(isWhole ? catalogueRows('sqlite', tables) : await eachAlone(run, things.get('table'))),
    ...(await eachAlone(run, things.get('view'))),
  ]
}

async function eachAlone(run: RunLines, things: CatalogueRow[] = []): Promise<CatalogueRow[]> {
  const lines = things.map(({ tbl }) => {
    const name = textOf(tbl).replaceAll("'", "''")
    return sqliteColumns(`t.name = '${name}'`)
  })
  const answers = await typeEach(run, lines)
  return answers.flatMap((printed, i) => {
    const isBroken = !printed || DIALECTS.sqlite.failure(printed) !== undefined
    return isBroken ? [{ ...things[i], name: null }] : catalogueRows('sqlite', printed)
  })
}

const OWN = `t.name NOT LIKE 'sqlite\\_%' ESCAPE '\\'`
const NAMES = `SELECT t.name AS tbl, t.type AS kind FROM sqlite_master t WHERE t.type IN ('table', 'view') AND ${OWN} ORDER BY t.rowid;`
