import {
  familyOf,
  namesOf,
  ofFamily,
  TARGET,
  type TargetId,
} from '#packages/parts/src/design/devices.ts'
import { readDesign } from '../folder/design-file.ts'
import { familyFile, fileOn, screenFilesOf, targetsOfScreen } from '../folder/screens-files.ts'
import { targetOr, targetsIn } from '../folder/targets.ts'
import type { DesignFile } from '../types/folder.ts'

export interface TargetAsk {
  /** The person’s words. */
  request: string
  /** The target on screen when the person asked. */
  on?: TargetId
  /** The one screen that the request is for. */
  screen?: string
  isNew?: boolean
  /** The one target that a new screen is for. */
  only?: TargetId
  /** Targets that the request adds to the design. */
  added?: TargetId[]
}

/** Whether a request says that it is for every target. */
export function isForAll(request: string): boolean {
  return /\b(?:everywhere|every target|all (?:the )?targets)\b/i.test(request)
}

/** What a drawer is told about targets, ahead of a request. */
export function targetLines(dir: string, ask: TargetAsk): string {
  const { request, on, screen, isNew, only, added = [] } = ask
  if (added.length > 0) return addedLine(added)

  const design = readDesign(dir)
  const targets = targetsIn(design)
  const [first, ...others] = targets
  if (first && others.length === 0) {
    return `Its one target is ${TARGET[first].name}; how it is drawn is in .design/rules.md › Targets.`
  }
  if (only) {
    return `The new screen is only on ${TARGET[only].name}: write it as src/screens/<Name>.${familyOf(only)}.tsx, with no shared file.`
  }
  const lines =
    !on || isForAll(request)
      ? [
          `This request is for every target: ${namesOf(targets)}. A shared file serves them all; a file of its own (src/screens/<Name>.<target>.tsx) only where one needs something different.`,
        ]
      : linesOn(dir, design, targetOr(design, on), screen)
  if (isNew) {
    lines.push(
      'A new screen is drawn for every target in one turn: the shared file first, then a file of its own only where a target needs it.',
    )
  }
  return lines.join('\n')
}

/** "Its targets: …", ahead of what a design is. */
export function targetsLine(targets: readonly TargetId[]): string {
  const words = targets.map((target) => `${TARGET[target].name} (${TARGET[target].noun})`)
  return `Its target${targets.length > 1 ? 's' : ''}: ${words.join(' · ')}.`
}

function addedLine(added: TargetId[]) {
  const [are, them] = added.length > 1 ? ['are', 'them'] : ['is', 'it']
  const native = added.map(familyOf).find((family) => family !== 'web')
  const tail = native
    ? `, and give a screen a file of its own (src/screens/<Name>.${native}.tsx) only where ${namesOf(ofFamily(added, native))} needs something different`
    : ', with what the new widths need in media queries'
  return `${namesOf(added)} ${are} new to this design. Draw every screen for ${them}: read .design/rules.md › Targets first; keep a shared file as it is where it works there too${tail}.`
}

/** For one target, and perhaps one screen: which file a change goes in, and whom it reaches too. */
function linesOn(dir: string, design: DesignFile, target: TargetId, screen?: string): string[] {
  const { name: on, family } = TARGET[target]
  const line = `This request is for ${on}, the target on screen.`
  const files = screen === undefined ? undefined : screenFilesOf(dir, screen)
  if (!files) {
    return [
      line,
      `A change to a shared file reaches every target: make it only if it is right for every target; else give the screen a file of its own for ${on} (src/screens/<Name>.${family}.tsx).`,
    ]
  }
  const file = fileOn(files, target)
  if (!file) return [line]

  const name = design.screens.find(({ id }) => id === files.id)?.name ?? files.id
  const targets = targetsIn(design)
  const sharers = targets.filter((other) => other !== target && fileOn(files, other) === file)
  const names = namesOf(sharers)
  const [share, use] = sharers.length > 1 ? ['share', 'use'] : ['shares', 'uses']

  if (file !== files.shared) {
    const also = names && ` (${names} ${use} it too)`
    const rest = files.shared
      ? `the other targets keep ${files.shared}`
      : `${name} is only on ${namesOf(targetsOfScreen(files, targets))}`
    return [line, `${name} on ${on} is its own file, ${file}: change it${also}; ${rest}.`]
  }
  const shared = `${name} on ${on} is ${file}${names && `, which ${names} ${share}`}`
  const ifRight = 'change the shared file only if the change is right for every target'
  return [
    line,
    family === 'web' && ofFamily(sharers, 'web').length > 0
      ? `${shared}: the website's targets share its files, so a change only for ${on} goes in a media query in its CSS; ${ifRight}.`
      : `${shared}: ${ifRight}; else make ${familyFile(files.base, target)}.`,
  ]
}
