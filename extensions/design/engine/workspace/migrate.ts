import type { TargetId } from '#packages/parts/src/design/devices.ts'
import type { TopOptions } from './top.ts'

export interface MovedDesign {
  dir: string
  /** Its folder’s name. */
  name: string
  /** Old and new path of each screen that got its own target’s file. */
  renamed: [string, string][]
  trashed: string[]
  /** Names of its packages that all designs share from now on. */
  shared: string[]
  targets?: TargetId[]
  version?: { sha: string; n: number; files: string[] }
}

export interface MigrateOptions extends TopOptions {
  /** The home whose trash receives what is taken out. */
  home?: string
  /** The number of a design’s next version, by its folder’s name. */
  next?(folder: string): number | undefined
}

/** Moves designs that were apps of their own into the shared workspace. */
export function migrate(_top: string, _options: MigrateOptions = {}): MovedDesign[] {
  throw new Error('not here yet')
}
