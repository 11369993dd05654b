import { join } from 'node:path'
import { TessaryError } from '#packages/contracts'
import { ofFamily, splitFile } from '#packages/parts/src/design/devices.ts'
import { lint } from '../checks/lint.ts'
import { readDesign } from '../folder/design-file.ts'
import { screenId } from '../folder/screen-names.ts'
import { writeChanged } from '../folder/write-changed.ts'
import { componentLabel } from '../life/words.ts'
import { renderScreen } from '../render/render-screen.ts'
import { dirOf } from '../store/folders.ts'
import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'
import { keepEdit, mayEdit } from './edit.ts'
import { type ElementChange, type NewText, withProp, withWords } from './element-text.ts'
import { elementAt } from './place.ts'
import { tagAt } from './tag.ts'
import { runTrial, tryOut } from './trials.ts'

export type ElementEdit = ElementChange & {
  /** "screens/Home.tsx:12:5", as the live frame reports it. */
  at: string
}

/** Changes the words or one prop of an element on a screen. One that breaks the screen is refused. */
export function directEdit(given: DesignProject, edit: ElementEdit): Promise<VersionRow> {
  return runTrial(given.id, async () => {
    const project = mayEdit(given)
    const dir = dirOf(project)
    const { file, text, position } = elementAt(dir, edit.at)
    const tag = tagAt(text, position)
    const changed = edit.field === 'words' ? withWords(text, tag, edit) : withProp(text, tag, edit)
    if (changed.text === text) throw saysThat()

    const where = editedScreen(dir, file) ?? file
    const write = () => writeChanged(join(dir, file), changed.text)
    return tryOut(join(dir, file), write, async () => {
      const problem = await editProblem(dir, file, where)
      if (problem) {
        const line = `That change would break ${where}: ${problem}`
        throw new TessaryError(line, { status: 409 })
      }
      const line = editLine(where, tag.name, changed)
      const version = keepEdit(mayEdit(project), [], () => ({ files: [file], line }))
      if (!version) throw saysThat()
      return version
    })
  })
}

function editedScreen(dir: string, file: string) {
  if (!file.startsWith('src/screens/')) return undefined
  return readDesign(dir).screens.find(({ id }) => id === screenId(file))?.name
}

async function editProblem(dir: string, file: string, title: string): Promise<string | undefined> {
  const [problem] = lint(dir, [file])
  if (problem || !file.startsWith('src/screens/')) return problem
  const { family } = splitFile(file)
  const [target] = family ? ofFamily(readDesign(dir).targets, family) : []
  const { error } = await renderScreen(dir, screenId(file), { title, ...(target && { target }) })
  return error
}

function editLine(where: string, element: string, { did }: NewText) {
  const what = /^\p{Lu}/u.test(element) ? componentLabel(element) : 'Words'
  return `${where} · ${what}: ${did}`
}

function saysThat() {
  return new TessaryError('It says that already.', { status: 409 })
}
