import type { TargetId } from '#packages/parts/src/design/devices.ts'
import type { DesignProject } from '../types/project.ts'
import type { NewDesign } from '../types/store.ts'

/** A new design of screens, with its folder and its first commit. */
export function makeDesign(_fields: Omit<NewDesign, 'kind'>): DesignProject {
  throw new Error('not here yet')
}

/** Lays a new design’s folder out; the store calls it as `hooks.made`. */
export function layOut(_project: DesignProject, _targets?: TargetId[]): void {
  throw new Error('not here yet')
}
