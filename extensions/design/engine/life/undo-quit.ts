import type { DesignProject } from '../types/project.ts'

/** Undoes a draw that a restart cut; answers the paths that were put back. */
export function undoQuit(_project: DesignProject): string[] {
  throw new Error('not here yet')
}
