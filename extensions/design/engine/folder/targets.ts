import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { z } from 'zod'
import { isTarget, TARGETS, type TargetId } from '#packages/parts/src/design/devices.ts'
import type { DesignFile } from '../types/folder.ts'
import { readDesign, writeDesign } from './design-file.ts'
import { targetCss } from './target-css.ts'
import { writeChanged } from './write-changed.ts'

type Targeted = Pick<DesignFile, 'targets'>

/** In the person’s order, never empty. */
export function targetsIn(design: Targeted): TargetId[] {
  return design.targets
}

/** The one that the design opens on. */
export function firstTarget(design: Targeted): TargetId {
  return design.targets[0] ?? 'desktop'
}

/** The target asked for when the design has it, else its first. */
export function targetOr(design: Targeted, target: unknown): TargetId {
  return isTarget(target) && design.targets.includes(target) ? target : firstTarget(design)
}

/** Makes the list the design’s targets, in its order. */
export function writeTargets(dir: string, targets: TargetId[]) {
  const design = { ...readDesign(dir), targets }
  writeDesign(dir, design)
  writeTarget(dir, design)
}

/** Brings `src/target.css` up to date; answers whether its text differed. */
export function writeTarget(dir: string, design: Targeted = readDesign(dir)): boolean {
  if (!existsSync(join(dir, 'src'))) return false
  return writeChanged(join(dir, 'src/target.css'), targetCss(design.targets))
}

/** What a function’s caller may call a target; `asTarget` makes it one. */
export function targetInput() {
  return z.enum([...TARGETS, 'website', 'phone'])
}

export function targetsInput() {
  return z.array(targetInput()).min(1)
}
