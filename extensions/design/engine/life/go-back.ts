import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'

/** Makes an older version the design’s newest. */
export function goBack(_project: DesignProject, _n: number): VersionRow {
  throw new Error('not here yet')
}

/** Goes back to the version before the newest. */
export function undo(_project: DesignProject): VersionRow {
  throw new Error('not here yet')
}

/** The line of the version that `undo` would take back. */
export function undoable(_project: DesignProject): string | undefined {
  throw new Error('not here yet')
}
