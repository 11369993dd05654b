import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'

/** Makes a design’s system a brand kit. `v` is absent when the design itself didn’t change. */
export function makeBrand(
  _project: DesignProject,
  _options: { name?: string; assets?: string[] } = {},
): { brand: string; v?: VersionRow; fresh: boolean } {
  throw new Error('not here yet')
}
