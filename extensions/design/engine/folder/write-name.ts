import { dirOf } from '../store/folders.ts'
import { hooks } from '../store/hooks.ts'
import { isReact } from '../store/rows.ts'
import type { DesignProject } from '../types/project.ts'
import { readDesign, writeDesign } from './design-file.ts'

/** Writes a design’s name into its folder, where Code and others read it. */
export function writeName(project: DesignProject) {
  const { kind, name } = project
  const dir = dirOf(project)
  if (kind === 'svg') hooks.renameSvg(dir, name)
  if (isReact(project)) writeDesign(dir, { ...readDesign(dir), name })
}
