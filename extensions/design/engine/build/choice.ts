import type { TargetId } from '#packages/parts/src/design/devices.ts'
import type { ScreenFiles } from '../types/folder.ts'
import type { BuildPick, DesignProject } from '../types/project.ts'

/** A screen with the design’s targets that it is on. */
export interface ScreenOn {
  id: string
  name: string
  files: ScreenFiles
  targets: TargetId[]
}

export interface Choice {
  /** The design’s targets. */
  all: TargetId[]
  /** The chosen ones. */
  targets: TargetId[]
  screens: ScreenOn[]
}

/** The design’s screens that are on a target, in their order. */
export function screensOn(_project: DesignProject, _dir?: string): ScreenOn[] {
  throw new Error('not here yet')
}

/** What a pick comes to: all targets, and all their screens, where it names none. */
export function chosen(_project: DesignProject, _pick: BuildPick = {}, _dir?: string): Choice {
  throw new Error('not here yet')
}
