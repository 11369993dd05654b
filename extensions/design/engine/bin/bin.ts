import type { DesignProject } from '../types/project.ts'

/** Puts a design in the bin, from where it can be restored for a day. */
export function binProject(_project: DesignProject): DesignProject {
  throw new Error('not here yet')
}

export function restoreProject(_id: string): DesignProject {
  throw new Error('not here yet')
}

/** Deletes for good what has been in the bin for over a day. */
export async function emptyBin(_now?: number): Promise<void> {
  throw new Error('not here yet')
}
