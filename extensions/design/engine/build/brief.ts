import type { BuildPick, DesignProject } from '../types/project.ts'
import type { BuildPicture } from './pictures.ts'

/** What whoever builds the design is told. `install` goes before all else. */
export function briefText(
  _project: DesignProject,
  _pick: BuildPick,
  _pictures: readonly BuildPicture[],
  _options: { install?: string } = {},
): string {
  throw new Error('not here yet')
}
