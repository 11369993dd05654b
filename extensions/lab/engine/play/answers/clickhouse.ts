import type { Dialect } from '../../types/answers.ts'
import { clickhouseParts, clickhouseRows } from './clickhouse-rows.ts'
import { onOneLine, queryAgain, statementWords } from './statements.ts'
import { trimEnds } from './untimed.ts'

const FAILURE =
  /^(?:Code: \d+\. DB::Exception: |Received exception\b|Syntax error: |Exception on client:)/
const BESIDE = /^(?:Ok\.|Query id: \S+|Peak memory usage: .*)$/

/** ClickHouse as it prints JSONCompact. */
export const CLICKHOUSE: Dialect = {
  id: 'clickhouse',
  keepAs: 'parquet',

  read(input, printed) {
    const { json, rest, ms } = clickhouseParts(printed)
    const failure = fromFailure(rest)
    if (failure) {
      const lines = trimEnds(failure.map((line) => line.trimEnd()))
      return { kind: 'failed', text: lines.join('\n'), ms }
    }
    if (json !== undefined) {
      const answer = clickhouseRows(json)
      return (
        answer && { kind: 'rows', cols: answer.cols, rows: answer.rows, ms: ms ?? answer.elapsed }
      )
    }
    const others = flat(rest.filter((line) => !BESIDE.test(line.trim())).join(' '))
    // It may repeat the statement.
    if (others && others !== flat(input)) return undefined
    return { kind: 'statement', text: statementWords(input), ms }
  },

  // The answer itself names its types.
  describe: () => undefined,
  types: () => undefined,

  keep(input, path) {
    // Its texts escape quotes by "\", which other databases take for a text’s end.
    const query = /\\['"`]/.test(input) ? undefined : queryAgain(input)
    const line = query === undefined ? undefined : onOneLine(query)
    if (line === undefined) return []
    return [`${line} INTO OUTFILE '${path.replace(/[\\']/g, '\\$&')}' FORMAT Parquet;`]
  },

  failure(printed) {
    const lines = fromFailure(clickhouseParts(printed).rest)?.map((line) => line.trim())
    return lines?.filter(Boolean).join('\n')
  },
}

function fromFailure(lines: string[]): string[] | undefined {
  const first = lines.findIndex((line) => FAILURE.test(line.trim()))
  return first < 0 ? undefined : lines.slice(first)
}

function flat(text: string): string {
  const words = text.split(/\s+/).filter(Boolean).join(' ')
  return words.endsWith(';') ? words.slice(0, -1).trimEnd() : words
}
