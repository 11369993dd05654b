import type { DesignProject } from '../types/project.ts'

/** Copies a design as it is in its last version, without its history. */
export function duplicateProject(_project: DesignProject, _name?: string): DesignProject {
  throw new Error('not here yet')
}
