import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { TargetId } from '#packages/parts/src/design/devices.ts'
import { readDesign } from '../folder/design-file.ts'
import { screenFilesOf, targetsOfScreen } from '../folder/screens-files.ts'
import { drawErrorOf, pictureRev } from '../pictures/marks.ts'
import { sourceRev } from '../pictures/source.ts'
import { dirOf } from '../store/folders.ts'
import { isReact } from '../store/rows.ts'
import type { DesignFile } from '../types/folder.ts'
import type { DesignProject } from '../types/project.ts'
import type { ScreenRow } from '../types/rows.ts'
import { shotPath } from './addresses.ts'

/** A design’s folder as it is read for one answer. */
export interface Source {
  /** The revision that its pictures would be taken from; empty when that can’t be told. */
  rev: string
  /** Absent without a description. */
  file?: DesignFile
  targets: TargetId[]
}

export function sourceIn(project: DesignProject): Source {
  const dir = dirOf(project)
  if (!isReact(project) || !existsSync(join(dir, 'design.json'))) {
    return { rev: '', targets: ['desktop'] }
  }
  const file = readDesign(dir)
  return { rev: revOrNone(project), file, targets: file.targets }
}

/** While a design is drawn, git is asked for its last version: one that can’t answer hides no design. */
function revOrNone(project: DesignProject) {
  try {
    return sourceRev(project)
  } catch {
    return ''
  }
}

/** The first of the design’s targets that a screen is on: it may be made for the phone alone. */
export function firstOn(
  project: Pick<DesignProject, 'dir'>,
  screen: string,
  targets: readonly TargetId[],
): TargetId | undefined {
  const files = screenFilesOf(dirOf(project), screen)
  return (files && targetsOfScreen(files, targets)[0]) ?? targets[0]
}

/** A screen’s picture on a target, the design’s first when absent, and why it doesn’t draw. */
export function cardPicture(
  project: Pick<DesignProject, 'id'>,
  row: ScreenRow,
  { rev: source, targets }: Pick<Source, 'rev' | 'targets'>,
  target = targets[0],
): { picture?: string; error?: string } {
  const first = target === targets[0]
  const error = drawErrorOf(row, source, target, first)
  const rev = pictureRev(row, source, target, first)
  const picture = shotPath(project.id, row.screen, rev, first || !target ? {} : { target })
  return {
    ...((rev || !error) && { picture }),
    ...(error && { error }),
  }
}
