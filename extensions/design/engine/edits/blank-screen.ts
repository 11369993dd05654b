import { join } from 'node:path'
import type { TargetId } from '#packages/parts/src/design/devices.ts'
import { componentNameOf, freeFileName, screenId } from '../folder/screen-names.ts'
import { familyFile, screensFiles } from '../folder/screens-files.ts'
import { writeChanged } from '../folder/write-changed.ts'
import { oneLine } from '../life/one-line.ts'
import { sync } from '../life/sync.ts'
import { dirOf } from '../store/folders.ts'
import type { DesignProject } from '../types/project.ts'
import type { ScreenRow } from '../types/rows.ts'
import { keepEdit, mayEdit } from './edit.ts'
import { liveScreen } from './screens.ts'
import { titleText } from './titled.ts'

const MOST_NAME = 80

/** Adds a screen with nothing on it; for one target alone when one is given. */
export function addBlank(given: DesignProject, name: string, target?: TargetId): ScreenRow {
  const project = mayEdit(given, 'Add a screen')
  const title = titleText(oneLine(name, MOST_NAME))
  const takenNames = screensFiles(dirOf(project)).map(({ base }) => base)
  const fileName = freeFileName(title, takenNames)
  const file = target ? familyFile(fileName, target) : `src/screens/${fileName}.tsx`
  const id = screenId(file)
  keepEdit(project, [file], (dir) => {
    writeChanged(join(dir, file), blank(fileName, title))
    sync(project, { ours: [id] })
    return { files: [file], line: `New screen: ${title}` }
  })
  return liveScreen(project, id)
}

function blank(fileName: string, title: string) {
  return `export const title = ${JSON.stringify(title)};

export default function ${componentNameOf(fileName)}() {
  return <main data-name="Screen" style={{ minHeight: '100vh' }} />
}
`
}
