import { missing, TessaryError } from '#packages/contracts'
import {
  familyOf,
  isTarget,
  namesOf,
  ofFamily,
  TARGET,
} from '#packages/parts/src/design/devices.ts'
import { readDesign } from '../folder/design-file.ts'
import { screenFilesOf } from '../folder/screens-files.ts'
import { sync } from '../life/sync.ts'
import { dirOf } from '../store/folders.ts'
import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'
import { mayEditPane, paneEdit } from './edit.ts'
import { removeFiles, withStyles } from './screens.ts'

const CHANGE = 'Change its layout'

/** Drops a screen’s own layout for a target’s family, so that it uses the shared one there. */
export function useSharedLayout(given: DesignProject, screen: string, target: string): VersionRow {
  const project = mayEditPane(given, CHANGE)
  const dir = dirOf(project)
  const { targets, screens } = readDesign(dir)
  if (!isTarget(target) || !targets.includes(target)) {
    const targetName = isTarget(target) ? TARGET[target].name : target
    throw new TessaryError(`${project.name} isn’t drawn for ${targetName}.`, {
      fix: `Its targets are ${namesOf(targets)}.`,
      status: 400,
    })
  }

  const files = screenFilesOf(dir, screen)
  const name = screens.find(({ id }) => id === screen)?.name ?? files?.base ?? screen
  if (!files) throw missing('That screen isn’t in this design.')
  const family = familyOf(target)
  const own = files.own[family]
  if (!own)
    throw new TessaryError(`${name} uses the shared layout on ${TARGET[target].name} already.`, {
      status: 409,
    })
  if (!files.shared) {
    const its = targets.filter((one) => files.own[familyOf(one)])
    throw new TessaryError(
      `${name} is only on ${namesOf(its)}: there is no shared layout to use.`,
      { status: 409 },
    )
  }

  const gone = withStyles(dir, [own])
  const version = paneEdit(project, CHANGE, gone, () => {
    removeFiles(dir, gone)
    const where = namesOf(ofFamily(targets, family))
    return {
      files: [...gone, 'design.json'],
      line: `${name} on ${where} uses the shared layout again`,
    }
  })
  sync(project)
  return version
}
