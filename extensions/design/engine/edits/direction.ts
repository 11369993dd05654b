import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'

/** Sets which way the design, or one of its screens, reads. */
export function setDirection(
  _project: DesignProject,
  _way: 'ltr' | 'rtl' | undefined,
  _screen?: string,
): VersionRow {
  throw new Error('not here yet')
}
