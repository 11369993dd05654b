import type { Dialect } from '../../types/answers.ts'
import { dotWord } from './dot-word.ts'
import { failureIn, jsonAnswer } from './json-answer.ts'
import { rowsOf, type TypeWords } from './rows-of.ts'
import { queryAgain } from './statements.ts'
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

  read: (input, printed) =>
    jsonAnswer(input, printed, FAILURE, (rows, ms) => rowsOf(rows, WORDS, ms)),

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

  failure: (printed) => failureIn(untimed(printed).lines, FAILURE),
}

/** Since 3.52. */
function knowsLimits(version = '') {
  const [major = 0, minor = 0] = version.split('.').map(Number)
  return major > 3 || (major === 3 && minor >= 52)
}
