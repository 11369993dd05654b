import type { Catalogue } from '../engine/types/catalogue.ts'
import { DATABASES } from './databases.ts'
import { LANGUAGES } from './languages.ts'
import { PAPERS } from './papers.ts'
import { PROGRAM_ROWS } from './programs.ts'
import { WAY_ROWS } from './way-rows.ts'
import { WINDOWED } from './windowed.ts'

/** The tools that the Lab knows, and the ways to install them. */
export const CATALOGUE: Catalogue = {
  tools: [...LANGUAGES, ...DATABASES, ...PAPERS, ...WINDOWED, ...PROGRAM_ROWS],
  ways: WAY_ROWS,
  terminal: { name: 'Terminal', line: 'This device’s own shell, with your own prompt' },
  checked: '2027-01-01',
}
