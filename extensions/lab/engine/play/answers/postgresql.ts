import type { Dialect } from '../../types/answers.ts'
import { column } from './columns.ts'
import { printedCsv } from './printed-csv.ts'
import {
  isDescribable,
  isQuery,
  mayAnswerRows,
  oneStatement,
  onOneLine,
  ownCommand,
  queryAgain,
  statementWords,
  verbOf,
} from './statements.ts'
import { untimed } from './untimed.ts'

// Two blanks follow the colon in psql’s own lines: a row of a log has one.
const FAILURE =
  /^(?:(?:ERROR|FATAL|PANIC): {2}|psql: error:|invalid command \\|\\copy: |server closed the connection unexpectedly$|You are currently not connected to a database\.$)/
const NOTICE = /^(?:NOTICE|WARNING|INFO|DEBUG|LOG|DETAIL|HINT): {2}/
// "CREATE TABLE", "INSERT 0 2"
const TAG = /^[A-Z]+(?: [A-Z]+)*(?: \d+)*$/
/** Their rows come without a tag, so a last record that looks like one is a record. */
const UNTAGGED = new Set(['SELECT', 'WITH', 'VALUES', 'TABLE', 'SHOW', 'EXPLAIN'])

/** psql as it prints CSV, with its timer. */
export const POSTGRESQL: Dialect = {
  id: 'postgresql',
  keepAs: 'csv',

  read(input, printed) {
    if (ownCommand(input)) return undefined
    const { lines, ms } = untimed(printed, { blanks: true })
    const failure = failureIn(lines)
    if (failure !== undefined) return { kind: 'failed', text: failure, ms }
    const answer = lines.filter((line) => !NOTICE.test(line))
    const isOne = oneStatement(input) !== undefined
    if (!holdsRows(input, answer)) {
      const tags = answer.filter((line) => TAG.test(line))
      // Rows of another statement on the line.
      if (!isOne && tags.length < answer.length) return undefined
      return { kind: 'statement', text: tags.join('\n') || statementWords(input), ms }
    }
    // The rows of two queries would look like those of one.
    const [header, ...records] = (isOne && printedCsv(recordsText(input, answer))) || []
    if (!header || records.some((record) => record.length !== header.length)) return undefined
    return {
      kind: 'rows',
      cols: header.map((name) => column(name, '')),
      rows: records.map((record) => record.map((field) => field || null)),
      ms,
    }
  },

  describe: (input) => (!ownCommand(input) && isQuery(input) ? '\\gdesc' : undefined),

  types(printed, cols) {
    const [header, ...records] = printedCsv(untimed(printed).lines.join('\n')) ?? []
    if (header?.[0] !== 'Column' || records.length !== cols.length) return undefined
    return records.map(([name, type = ''], i) => column(name || (cols[i]?.name ?? ''), type))
  },

  keep(input, path) {
    // COPY takes no others, such as SHOW.
    const query = isDescribable(input) ? queryAgain(input) : undefined
    const line = query === undefined ? undefined : onOneLine(query)
    if (line === undefined) return []
    return [`\\copy (${line}) TO '${path.replaceAll("'", "''")}' WITH (FORMAT csv, HEADER)`]
  },

  failure: (printed) => failureIn(untimed(printed).lines),
}

function failureIn(lines: string[]): string | undefined {
  return lines.some((line) => FAILURE.test(line)) ? lines.join('\n').trimEnd() : undefined
}

function holdsRows(input: string, [first = '', ...others]: string[]): boolean {
  // WITH … INSERT and SELECT … INTO answer their tag alone.
  if (!others.length && /^(?:SELECT|INSERT|UPDATE|DELETE|MERGE)(?: \d+)+$/.test(first)) return false
  return isQuery(input) || (mayAnswerRows(input) && first !== '' && !TAG.test(first))
}

/** Without the tag that follows the rows of INSERT … RETURNING. */
function recordsText(input: string, lines: string[]): string {
  const isTagged = lines.length > 1 && !UNTAGGED.has(verbOf(input)) && TAG.test(lines.at(-1) ?? '')
  // A last record may be an empty line.
  return (isTagged ? lines.slice(0, -1) : lines).map((line) => `${line}\n`).join('')
}
