import type { TargetId } from '#packages/parts/src/design/devices.ts'
import { readDesign } from '../folder/design-file.ts'
import { nameOfFile } from '../folder/screen-names.ts'
import { screensFiles, targetsOfScreen } from '../folder/screens-files.ts'
import { dirOf } from '../store/folders.ts'
import { screensOf } from '../store/rows.ts'
import type { ScreenFiles } from '../types/folder.ts'
import type { BuildPick, DesignProject } from '../types/project.ts'

/** A screen with the design’s targets that it is on. */
export interface ScreenOn {
  id: string
  name: string
  files: ScreenFiles
  targets: TargetId[]
}

export interface Choice {
  /** The design’s targets. */
  all: TargetId[]
  /** The chosen ones. */
  targets: TargetId[]
  screens: ScreenOn[]
}

/** The design’s screens that are on a target, in their order. */
export function screensOn(project: DesignProject, dir = dirOf(project)): ScreenOn[] {
  const { targets, screens } = readDesign(dir)
  const rows = screensOf(project.id)
  const place = (id: string) => {
    const at = rows.findIndex(({ screen }) => screen === id)
    return at < 0 ? rows.length : at
  }
  return screensFiles(dir)
    .map((files) => {
      const { id, base } = files
      const row = rows.find(({ screen }) => screen === id)
      const entry = screens.find((screen) => screen.id === id)
      const name = row?.name || entry?.name || nameOfFile(`${base}.tsx`)
      return { id, name, files, targets: targetsOfScreen(files, targets) }
    })
    .filter(({ targets }) => targets.length > 0)
    .sort((a, b) => place(a.id) - place(b.id))
}

/** What a pick comes to: all targets, and all their screens, where it names none that is there. */
export function chosen(project: DesignProject, pick: BuildPick = {}, dir = dirOf(project)): Choice {
  const all = readDesign(dir).targets
  const targets = namedOrAll(all, (target) => pick.targets?.includes(target))
  const there = screensOn(project, dir).filter((screen) =>
    screen.targets.some((target) => targets.includes(target)),
  )
  return { all, targets, screens: namedOrAll(there, ({ id }) => pick.screens?.includes(id)) }
}

function namedOrAll<Item>(all: Item[], isNamed: (item: Item) => boolean | undefined): Item[] {
  const matches = all.filter(isNamed)
  return matches.length > 0 ? matches : all
}
