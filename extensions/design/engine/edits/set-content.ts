import { join } from 'node:path'
import { badInput } from '#packages/contracts'
import { setData } from '../assets/content.ts'
import { lint } from '../checks/lint.ts'
import { readDesign } from '../folder/design-file.ts'
import { textIn } from '../folder/write-changed.ts'
import { reached } from '../life/reached.ts'
import { renderScreen } from '../render/render-screen.ts'
import { dirOf } from '../store/folders.ts'
import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'
import { keepTouched, mayEditPane, nothingChanged, paneEdit } from './edit.ts'
import { runTrial, tryOut } from './trials.ts'

const CHANGE = 'Change the content'

/** Replaces a sample content file, such as "products". What a screen can’t be drawn with is refused. */
export function setContent(
  project: DesignProject,
  name: string,
  value: unknown,
): Promise<VersionRow> {
  return runTrial(project.id, async () => {
    const dir = dirOf(mayEditPane(project, CHANGE))
    const plain = name.replace(/^src\/data\//, '').replace(/\.json$/i, '')
    const path = `src/data/${plain}.json`
    keepTouched(project, [path])
    const before = textIn(join(dir, path))

    const write = () => setData(dir, path, value)
    return tryOut(join(dir, path), write, async () => {
      if (textIn(join(dir, path)) === before) throw nothingChanged()
      const problem = lint(dir, [path])[0] ?? (await drawError(dir, path))
      if (problem) throw badInput(`That content doesn’t fit: ${problem}`)
      const line = `Content: ${plain.replace(/[-_]+/g, ' ')}`
      return paneEdit(project, CHANGE, [], () => ({ files: [path], line }))
    })
  })
}

/** Why the first of the screens that the content reaches doesn’t draw, by a component too. */
async function drawError(dir: string, path: string): Promise<string | undefined> {
  const { screens } = readDesign(dir)
  for (const id of reached(dir, [path])) {
    const title = screens.find((screen) => screen.id === id)?.name ?? id
    const { error } = await renderScreen(dir, id, { title })
    if (error) return error
  }
  return undefined
}
