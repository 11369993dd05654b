import { badInput, TessaryError } from '#packages/contracts'
import {
  type Family,
  familyOf,
  isTarget,
  namesOf,
  splitFile,
  TARGET,
  TARGETS,
  type TargetId,
} from '#packages/parts/src/design/devices.ts'
import { namesIn } from '../assets/asset-files.ts'
import { readDesign } from '../folder/design-file.ts'
import { screensFiles } from '../folder/screens-files.ts'
import { writeTargets } from '../folder/targets.ts'
import { sync } from '../life/sync.ts'
import { dirOf } from '../store/folders.ts'
import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'
import { mayEditPane, paneEdit } from './edit.ts'
import { removeFiles } from './screens.ts'

export interface TargetsChange {
  order?: readonly string[]
  add?: readonly string[]
  remove?: readonly string[]
}

const CHANGE = 'Change the targets'

/** Changes what the design is drawn for. The layouts of a target’s own go with it. */
export function setTargets(given: DesignProject, change: TargetsChange): VersionRow {
  const { order = [], add = [], remove = [] } = change
  const dir = dirOf(mayEditPane(given, CHANGE))
  for (const id of [...order, ...add, ...remove]) {
    if (!isTarget(id)) throw badInput(`${id} isn’t a target. The targets are ${namesOf(TARGETS)}.`)
  }
  if (add.length > 0 && screensFiles(dir).length > 0) {
    throw new TessaryError('Adding a target draws every screen for it: ask for it as a request.', {
      status: 409,
    })
  }

  const old = readDesign(dir).targets
  const ordered = new Set([...order.filter(isAmong(old)), ...old, ...add] as TargetId[])
  const next = [...ordered].filter((target) => !remove.includes(target))
  if (next.length === 0) {
    throw new TessaryError('A design keeps at least one target.', {
      fix: 'Add another target first.',
      status: 409,
    })
  }
  if (next.join() === old.join()) {
    throw new TessaryError('Nothing changed: the targets are like that already.', { status: 409 })
  }

  const families = new Set(next.map(familyOf))
  const gone = new Set(old.map(familyOf).filter((family) => !families.has(family)))
  const files = filesOfFamilies(dir, gone)
  const version = paneEdit(given, CHANGE, files, (_, { name }) => {
    writeTargets(dir, next)
    removeFiles(dir, files)
    return {
      files: [...files, 'design.json', 'src/target.css'],
      line: changeLine(name, old, next, files.length > 0),
    }
  })
  sync(given)
  return version
}

function isAmong(targets: readonly string[]) {
  return (target: string) => targets.includes(target)
}

function filesOfFamilies(dir: string, families: ReadonlySet<Family>) {
  return ['src/screens', 'src/components'].flatMap((folder) =>
    namesIn(`${dir}/${folder}`)
      .filter((name) => {
        const { family } = splitFile(name)
        return family && families.has(family)
      })
      .map((name) => `${folder}/${name}`),
  )
}

function changeLine(design: string, old: TargetId[], next: TargetId[], lostLayouts: boolean) {
  const removed = old.filter((target) => !next.includes(target))
  const added = next.filter((target) => !old.includes(target))
  if (removed.length > 0) {
    const layouts =
      removed.length === 1 ? '; its own layouts went with it' : '; their own layouts went with them'
    return `Took ${namesOf(removed)} out of the targets${lostLayouts ? layouts : ''}`
  }
  if (added.length > 0) {
    return `${namesOf(added)} ${added.length === 1 ? 'is a target' : 'are targets'} now`
  }
  const [first = 'desktop'] = next
  return `${design} opens on ${TARGET[first].name} now`
}
