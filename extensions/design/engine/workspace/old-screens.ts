import { existsSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { familyOf, ofFamily, type TargetId } from '#packages/parts/src/design/devices.ts'
import { writeAtomic } from '#packages/store'
import { namesIn } from '../assets/asset-files.ts'
import { FROM_OWN } from './old-targets.ts'

const FOLDER = 'src/screens'
const SHARED = /^([^.]+)\.tsx$/
const OWN = /^[^.]+\.([\w-]+)\.tsx$/

/** The whole line on which a screen once said its size. */
const SIZE_LINE =
  /^[ \t]*export\s+const\s+size\s*(?::[^=\r\n]+)?=\s*(['"`])(website|phone|tablet|desktop-app)\1[ \t]*;?[ \t]*(?:\r?\n|(?![\s\S]))/m

export interface RenamedScreen {
  /** From the design’s folder, as `to`. */
  from: string
  to: string
  target: TargetId
}

/**
 * Makes each screen that says its own size the file of that target alone, unless it would then be on
 * none of the design’s `targets`. An old design has none written down.
 */
export function renameSizedScreens(
  dir: string,
  targets: readonly TargetId[],
  log: (line: string) => void,
): RenamedScreen[] {
  return namesIn(join(dir, FOLDER)).flatMap((name) => {
    const base = SHARED.exec(name)?.[1]
    const from = `${FOLDER}/${name}`
    const text = base ? readFileSync(join(dir, from), 'utf8') : ''
    const size = SIZE_LINE.exec(text)?.[2]
    if (!size) return []
    const { target, ending } = FROM_OWN[size as keyof typeof FROM_OWN]
    if (targets.length > 0 && ofFamily(targets, familyOf(target)).length === 0) return []
    const to = `${FOLDER}/${base}.${ending}.tsx`
    if (existsSync(join(dir, to))) {
      log(`${from} stays: ${base}.${ending}.tsx is there already`)
      return []
    }
    writeAtomic(join(dir, to), text.replace(SIZE_LINE, ''))
    rmSync(join(dir, from))
    log(`${from} is now ${to}, its own layout on ${target}`)
    return [{ from, to, target }]
  })
}

/** The targets that screens have files of their own for. */
export function targetsOfOwnFiles(dir: string): TargetId[] {
  return namesIn(join(dir, FOLDER)).flatMap((name) => {
    const ending = OWN.exec(name)?.[1]
    return Object.values(FROM_OWN).flatMap((own) => (own.ending === ending ? [own.target] : []))
  })
}
