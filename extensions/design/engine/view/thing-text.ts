import { line, missing, type Thing } from '#packages/contracts'
import { shownPath } from '#packages/os'
import { readDesign } from '../folder/design-file.ts'
import { dirOf } from '../store/folders.ts'
import { targetOf } from '../store/references.ts'
import { commentsOf, isReact, pagesOf, screensOf } from '../store/rows.ts'
import { readSvg } from '../svg/design-file.ts'
import type { DesignProject } from '../types/project.ts'
import type { ScreenRow } from '../types/rows.ts'

const MOST_COMMENT = 300

/**
 * A design or one of its screens as others read it: a space that claims it, a coding helper that is
 * to build it. Throws when it is gone.
 */
export function thingText({ id, kind, title }: Pick<Thing, 'id' | 'kind' | 'title'>): string {
  if (kind === 'image') return `The picture “${title}”, of a screen in Design.`
  const { pr, screen } = targetOf(id)
  if (kind === 'page' && !screen) throw missing('That screen isn’t in Design any more.')
  const place = `It lies in:\n${shownPath(dirOf(pr))}`
  const lines = screen ? screenLines(pr, [screen]) : partLines(pr)
  return [place, lines.join('\n')].filter(Boolean).join('\n\n')
}

function partLines(project: DesignProject): string[] {
  if (project.kind === 'svg') {
    const { variations, main } = readSvg(dirOf(project))
    const its = variations.map(
      ({ name, file }) => `- ${name}: ${file}${file === main ? ' (the main one)' : ''}`,
    )
    return ['Its variations:', ...its]
  }
  if (!isReact(project))
    return ['Its pages:', ...pagesOf(project.id).map(({ name }) => `- ${name}`)]
  return ['Its screens:', ...screenLines(project, screensOf(project.id))]
}

/** Each with its file, how far it is, what states it is drawn in, and what is still to be changed. */
function screenLines(project: DesignProject, rows: ScreenRow[]): string[] {
  const { screens } = readDesign(dirOf(project))
  return rows.flatMap((row) => {
    const states = screens.find(({ id }) => id === row.screen)?.states.map(({ name }) => name) ?? []
    const open = commentsOf(row.id).filter(({ state }) => state === 'open')
    const how = row.state === 'agreed' ? 'agreed' : 'to be reviewed'
    return [
      `- ${row.name} (${how}): ${row.file}`,
      ...(states.length > 0 ? [`  Also drawn as: ${states.join(', ')}`] : []),
      ...open.map(({ text }) => `  Open comment: ${line(text, MOST_COMMENT)}`),
    ]
  })
}
