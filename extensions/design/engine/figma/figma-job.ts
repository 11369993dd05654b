import type { Job } from '#packages/contracts'
import type { DesignProject } from '../types/project.ts'

/** Handles the jobs of kind "design.figma". */
export async function figmaJob(_payload: unknown, _job: Job): Promise<void> {
  throw new Error('not here yet')
}

/** Marks an import that a restart cut. */
export function stoppedByQuit(_project: DesignProject): void {
  throw new Error('not here yet')
}
