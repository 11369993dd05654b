import { FAMILIES, familyOf, namesOf, splitFile } from '#packages/parts/src/design/devices.ts'
import { readDesign } from '../folder/design-file.ts'
import { nameOfFile, screenId } from '../folder/screen-names.ts'
import type { Snapshot } from '../folder/sources.ts'
import type { DesignFile } from '../types/folder.ts'

/** What a drawer did to a file, for the design’s screens; undefined where there is nothing to say. */
export function stepWords(
  dir: string,
  path: string,
  before: Snapshot,
  after: Snapshot,
): string | undefined {
  if (path === 'src/tokens.css') return 'Changed the colours'
  const isNew = !before.has(path)
  if (/^src\/screens\/[^/]+\.tsx$/.test(path)) {
    const design = readDesign(dir)
    const screen = design.screens.find(({ id }) => id === screenId(path))
    const did = isNew ? 'Drew' : after.has(path) ? 'Changed' : 'Took out'
    return `${did} ${screen?.name ?? nameOfFile(path)}${forTargets(path, design)}`
  }
  if (!/^src\/components\/[^/]+\.(?:tsx|css)$/.test(path)) return undefined
  const name = nameOfFile(path)
  return isNew && path.endsWith('.tsx') ? `Made a new part: ${name}` : `Changed the ${name}`
}

/** " for Phone app", of a family’s own file. */
export function forTargets(path: string, { targets }: Pick<DesignFile, 'targets'>): string {
  const own = FAMILIES.find((family) => family === splitFile(path).family)
  const served = targets.filter((target) => familyOf(target) === own)
  return own && served.length > 0 ? ` for ${namesOf(served)}` : ''
}
