import { missing } from '#packages/contracts'
import { asTarget, namesOf, type TargetId } from '#packages/parts/src/design/devices.ts'
import { readDesign } from '../folder/design-file.ts'
import { isOn } from '../folder/screens-files.ts'
import { dirOf } from '../store/folders.ts'
import type { Target } from '../store/references.ts'
import { screensOf } from '../store/rows.ts'
import type { ScreenRow } from '../types/rows.ts'

/** The target asked for, the design’s first when none is, and the screens that are on it. */
export function shownOn(
  { pr, screen }: Pick<Target, 'pr' | 'screen'>,
  on: string | undefined,
): { target: TargetId; first: TargetId; screens: ScreenRow[] } {
  const dir = dirOf(pr)
  const { targets } = readDesign(dir)
  const askedTarget = asTarget(on)
  if (askedTarget && !targets.includes(askedTarget)) {
    const has = namesOf(targets)
    throw missing(`${pr.name} isn’t drawn for that target; its targets are ${has}.`)
  }
  const [first = 'desktop'] = targets
  const target = askedTarget ?? first
  const rows = screen ? [screen] : screensOf(pr.id)
  return { target, first, screens: rows.filter((row) => isOn(dir, row.screen, target)) }
}
