import type { Dialect } from '../../types/answers.ts'
import { dotWord } from './dot-word.ts'
import { jsonArrays } from './json-arrays.ts'
import { rowsOf, type TypeWords } from './rows-of.ts'
import { isQuery, ownCommand, queryAgain, statementWords } from './statements.ts'
import { untimed } from './untimed.ts'

const WORDS: TypeWords = {
  int: 'INTEGER',
  real: 'REAL',
  text: 'TEXT',
  bool: 'INTEGER',
  null: 'NULL',
  nested: 'TEXT',
}
const LIMITS = '.mode --limits off'
const RESTORES = ['.headers off', '.mode json', LIMITS, '.timer on']
const FAILURE = /^(?:(?:Parse error|Runtime error|Error)\b|line \d+: )/

/** sqlite3 in its JSON mode, without headers and with its timer. */
export const SQLITE: Dialect = {
  id: 'sqlite',
  keepAs: 'csv',

  read(input, printed) {
    if (ownCommand(input)) return undefined
    const { lines, ms } = untimed(printed)
    const text = lines.join('\n')
    if (lines.some((line) => FAILURE.test(line))) return { kind: 'failed', text, ms }
    if (!text) {
      return isQuery(input)
        ? { kind: 'rows', cols: [], rows: [], ms }
        : { kind: 'statement', text: statementWords(input), ms }
    }
    const arrays = jsonArrays(text)
    return arrays?.length === 1 && arrays[0] ? rowsOf(arrays[0], WORDS, ms) : undefined
  },

  // Its types are its values’ own.
  describe: () => undefined,
  types: () => undefined,

  keep(input, path, version) {
    const query = queryAgain(input)
    if (query === undefined) return []
    return [
      '.timer off',
      '.headers on',
      '.mode csv',
      `.once ${dotWord(path)}`,
      `${query};`,
      ...RESTORES.filter((line) => line !== LIMITS || knowsLimits(version)),
    ]
  },

  restores: RESTORES,

  failure(printed) {
    const { lines } = untimed(printed)
    return lines.some((line) => FAILURE.test(line)) ? lines.join('\n') : undefined
  },
}

/** Since 3.52. */
function knowsLimits(version = '') {
  const [major = 0, minor = 0] = version.split('.').map(Number)
  return major > 3 || (major === 3 && minor >= 52)
}
