import { present } from '#packages/contracts'
import type { Catalogue, CatalogueTool } from '../engine/types/catalogue.ts'
import { DATABASES } from './databases.ts'
import { FILE_SETTINGS } from './file-settings.ts'
import { LANGUAGES } from './languages.ts'
import { PAPERS } from './papers.ts'
import { PLAYGROUNDS } from './playgrounds.ts'
import { PROGRAM_ROWS } from './programs.ts'
import { WAY_ROWS } from './way-rows.ts'
import { WINDOWED } from './windowed.ts'

const ROWS = [...LANGUAGES, ...DATABASES, ...PAPERS, ...WINDOWED, ...PROGRAM_ROWS]

/** The tools that the Lab knows, and the ways to install them. */
export const CATALOGUE: Catalogue = {
  tools: ROWS.map((tool): CatalogueTool => present({ ...tool, ...settingsOf(tool.id) })),
  ways: WAY_ROWS,
  terminal: present({
    name: 'Terminal',
    line: 'This device’s own shell, with your own prompt',
    ...settingsOf('terminal'),
  }),
  checked: '2027-01-01',
}

function settingsOf(id: string) {
  return { file: FILE_SETTINGS[id], playground: PLAYGROUNDS[id] }
}
