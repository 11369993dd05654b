import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'

/** Takes a brand kit into a design; undefined when the design is like that already. */
export function useBrand(
  _project: DesignProject,
  _name: string,
  _update = false,
): VersionRow | undefined {
  throw new Error('not here yet')
}
