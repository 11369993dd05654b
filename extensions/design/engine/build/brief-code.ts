import { join } from 'node:path'
import {
  type Family,
  familyOf,
  namesOf,
  splitFile,
  TARGET,
  type TargetId,
} from '#packages/parts/src/design/devices.ts'
import { namesIn } from '../assets/asset-files.ts'
import { fileOn } from '../folder/screens-files.ts'
import type { Choice, ScreenOn } from './choice.ts'

const COMPONENT = /^[A-Z]\w*(?:\.[\w-]+)?\.tsx$/

/** Which file has a screen’s code for each chosen target. */
export function screenCode({ files, targets: on }: ScreenOn, { all, targets }: Choice): string {
  const byFile = new Map<string, TargetId[]>()
  for (const target of targets) {
    const file = fileOn(files, target)
    if (file) byFile.set(file, [...(byFile.get(file) ?? []), target])
  }
  const groups = [...byFile].map(([file, served]) => {
    const names = served.map((target) => TARGET[target].name).join(', ')
    // That there is nothing elsewhere can’t be seen from the files named.
    const isAll = byFile.size === 1 && served.length === on.length && on.length < all.length
    return `${file} (${names}${isAll ? ' only' : ''})`
  })
  return groups.join('; ')
}

/** The components: those for every target, then those that only some have. */
export function componentsBrief(dir: string, targets: readonly TargetId[]): string {
  const shared: string[] = []
  const families = new Map<string, Family[]>()
  for (const file of namesIn(join(dir, 'src/components')).filter((name) => COMPONENT.test(name))) {
    const { base, family } = splitFile(file)
    if (family) families.set(base, [...(families.get(base) ?? []), family])
    else shared.push(base)
  }

  const byTargets = new Map<string, string[]>()
  for (const [name, its] of families) {
    const on = targets.filter((target) => its.includes(familyOf(target)))
    if (shared.includes(name) || on.length === 0) continue
    const words = namesOf(on)
    byTargets.set(words, [...(byTargets.get(words) ?? []), name])
  }
  const folder = shared.length > 0 ? '' : 'src/components/, '
  return [
    ...(shared.length > 0 ? [`${shared.join(', ')} (src/components/)`] : []),
    ...[...byTargets].map(([on, names]) => `${names.join(', ')} (${folder}${on} only)`),
  ].join('; ')
}
