import { join } from 'node:path'
import { readDesign, writeDesign } from '../folder/design-file.ts'
import { textIn, writeChanged } from '../folder/write-changed.ts'
import { sync } from '../life/sync.ts'
import { writeMain } from '../scaffold/main-file.ts'
import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'
import { type Edit, mayEditPane, paneEdit } from './edit.ts'
import { liveScreen } from './screens.ts'

export type Way = 'ltr' | 'rtl'

const WORDS: Readonly<Record<Way, string>> = { ltr: 'left to right', rtl: 'right to left' }

/** The whole line that a screen says its own direction with. */
const DIRECTION =
  /^[ \t]*export\s+const\s+direction\s*(?::[^=]*)?=\s*(['"`])(?:ltr|rtl)\1[ \t]*;?[ \t]*(?:\r?\n|$)/m

const CHANGE = 'Change the direction'

/** Sets which way the design, or one of its screens, reads. A screen without one reads as the design. */
export function setDirection(given: DesignProject, way?: Way, screen?: string): VersionRow {
  if (screen === undefined) {
    return paneEdit(given, CHANGE, [], (dir, project) => turnDesign(dir, project, way ?? 'ltr'))
  }
  const row = liveScreen(mayEditPane(given, CHANGE), screen)
  return paneEdit(given, CHANGE, [row.file], (dir, project) => {
    turnScreen(join(dir, row.file), way)
    sync(project)
    const words = way ? WORDS[way] : 'as the design'
    return { files: [row.file], line: `${row.name} reads ${words}` }
  })
}

function turnDesign(dir: string, { name }: DesignProject, way: Way): Edit {
  const design = readDesign(dir)
  const { lang } = design
  const turned =
    way === 'rtl'
      ? { ...design, direction: way, lang: lang ?? 'ar' }
      : { ...design, direction: undefined, lang: lang === 'ar' ? undefined : lang }
  writeDesign(dir, turned)
  writeMain(dir)
  return { files: [], line: `${name} reads ${WORDS[way]}` }
}

function turnScreen(file: string, way?: Way) {
  const source = textIn(file) ?? ''
  const line = way ? `export const direction = '${way}';\n` : ''
  writeChanged(file, DIRECTION.test(source) ? source.replace(DIRECTION, line) : line + source)
}
