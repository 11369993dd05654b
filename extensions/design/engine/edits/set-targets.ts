import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'

export interface TargetsChange {
  order?: string[]
  add?: string[]
  remove?: string[]
}

/** Changes what the design is drawn for. A target’s own layouts go with it. */
export function setTargets(_project: DesignProject, _change: TargetsChange): VersionRow {
  throw new Error('not here yet')
}
