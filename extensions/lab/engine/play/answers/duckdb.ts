import type { Dialect } from '../../types/answers.ts'
import { column } from './columns.ts'
import { failureIn, jsonAnswer, onlyArray } from './json-answer.ts'
import type { JsonRow } from './json-arrays.ts'
import { rowsOf, type TypeWords } from './rows-of.ts'
import {
  isDescribable,
  isQuery,
  joinLines,
  mayAnswerRows,
  oneStatement,
  queryAgain,
  statementWords,
} from './statements.ts'
import { untimed } from './untimed.ts'

const WORDS: TypeWords = {
  int: 'BIGINT',
  real: 'DOUBLE',
  text: 'VARCHAR',
  bool: 'BOOLEAN',
  null: 'NULL',
  nested: 'JSON',
}
// "Parser Error: …", "Error: …"
const FAILURE = /^(?:[A-Z][A-Za-z]* )*Error:(?: |$)/

/** DuckDB’s shell in its JSON mode, with its timer. */
export const DUCKDB: Dialect = {
  id: 'duckdb',
  keepAs: 'parquet',

  read: (input, printed) =>
    jsonAnswer(input, printed, FAILURE, (rows, ms) => {
      if (isQuery(input)) return rowsOf(rows, WORDS, ms)
      const changed = changedRows(rows)
      const isRows = changed === undefined && rows.length > 0 && mayAnswerRows(input)
      if (isRows) return rowsOf(rows, WORDS, ms)
      return { kind: 'statement', text: statementWords(input, changed), ms }
    }),

  describe(input) {
    const query = isDescribable(input) ? oneStatement(input) : undefined
    return query && `DESCRIBE ${joinLines(query)};`
  },

  types(printed, cols) {
    const rows = onlyArray(untimed(printed).lines)
    if (!rows || (cols.length && cols.length !== rows.length)) return undefined
    return rows.map((row, i) =>
      column(
        textOf(row, 'column_name') ?? cols[i]?.name ?? '',
        textOf(row, 'column_type') ?? cols[i]?.type ?? '',
      ),
    )
  },

  keep(input, path) {
    // COPY takes no others, such as SHOW.
    const query = isDescribable(input) ? queryAgain(input) : undefined
    if (query === undefined) return []
    return [`COPY (${query}) TO '${path.replaceAll("'", "''")}' (FORMAT parquet);`]
  },

  failure: (printed) => failureIn(untimed(printed).lines, FAILURE),
}

/** What a statement that changes rows answers instead of them. */
function changedRows([row, ...others]: JsonRow[]): number | undefined {
  const [[name, value] = [], ...fields] = row ?? []
  const isCount = name === 'Count' && !fields.length && !others.length
  return isCount && typeof value === 'number' ? value : undefined
}

function textOf(row: JsonRow, field: string): string | undefined {
  const value = row.find(([name]) => name === field)?.[1]
  return typeof value === 'string' ? value : undefined
}
