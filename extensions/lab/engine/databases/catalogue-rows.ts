import { TessaryError } from '#packages/contracts'
import { DIALECTS } from '../play/answers/dialects.ts'
import { untimed } from '../play/answers/untimed.ts'
import { playName } from '../play/play-tools.ts'
import type { AnswerCell, DialectId } from '../types/answers.ts'

/** A row by its columns’ names. It inherits nothing: a column may be called “constructor”. */
export type CatalogueRow = Record<string, AnswerCell>

/** The rows that a database’s program printed for a query of the engine’s own. Throws its failure. */
export function catalogueRows(tool: string, printed: string[]): CatalogueRow[] {
  const dialect = DIALECTS[tool as DialectId]
  const failure = dialect.failure(printed)
  if (failure) throw new TessaryError(failure, { status: 422 })
  if (!untimed(printed).lines.length) return []
  const answer = dialect.read('SELECT', printed)
  if (answer?.kind !== 'rows') {
    const form = tool === 'postgresql' ? 'csv' : 'JSON'
    const line = `${playName(tool)}’s answer wasn’t the ${form} the card asks for.`
    throw new TessaryError(line, { status: 502 })
  }
  const names = answer.cols.map(({ name }) => name)
  return answer.rows.map((row) => {
    const fields: CatalogueRow = Object.create(null)
    for (const [i, name] of names.entries()) fields[name] = row[i] ?? null
    return fields
  })
}
