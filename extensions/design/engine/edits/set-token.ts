import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'

/** Gives a colour, size or type of the design another value. `name` may lack its "--". */
export function setToken(
  _project: DesignProject,
  _name: string,
  _values: { light?: string; dark?: string },
): VersionRow {
  throw new Error('not here yet')
}
