import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'

/** Sets a type role, such as "heading", in one of the design’s families, or in the system’s font. */
export function setRoleFont(_project: DesignProject, _role: string, _family?: string): VersionRow {
  throw new Error('not here yet')
}
