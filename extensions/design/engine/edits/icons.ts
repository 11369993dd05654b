import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'

/** Undefined when the design draws with those sets already. */
export function pickIcons(_project: DesignProject, _sets: string[]): VersionRow | undefined {
  throw new Error('not here yet')
}

/** Undefined when the design has those icons already. */
export function addIcons(
  _project: DesignProject,
  _files: { name: string; svg: string }[],
): VersionRow | undefined {
  throw new Error('not here yet')
}
