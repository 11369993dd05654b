import type { DesignProject } from '../types/project.ts'
import type { VersionBy, VersionRow } from '../types/rows.ts'

/** A change of a design’s files, for its next version. */
export interface NewVersion
  extends Pick<
    VersionRow,
    'line' | 'request' | 'said' | 'model' | 'modelName' | 'usd' | 'backTo' | 'edit'
  > {
  /** Paths that the change touched, from the design’s folder. */
  files: string[]
  by: VersionBy
  /** Lines of change; its `line` alone when absent. */
  changes?: string[]
  /** Commits what is staged already, as after going back. */
  staged?: boolean
}

/** Commits a change and records it as the next version; undefined when git found no change. */
export function addVersion(_project: DesignProject, _change: NewVersion): VersionRow | undefined {
  throw new Error('not here yet')
}
