import type { DesignProject } from '../types/project.ts'
import type { ScreenRow } from '../types/rows.ts'

export interface SyncOptions {
  /** Ids of the screens that Design itself has just drawn or written. */
  ours?: string[]
  /** What those were drawn from, when not from words. */
  from?: 'picture' | 'figma'
}

/**
 * Brings the screens’ rows in line with the folder, and takes in as versions what others
 * committed there. Answers the rows that are new.
 */
export function sync(_project: DesignProject, _options: SyncOptions = {}): ScreenRow[] {
  throw new Error('not here yet')
}
