import type { BuildState, DesignProject } from '../types/project.ts'

/** A build as the window shows it. */
export interface BuildView extends Pick<BuildState, 'state' | 'where' | 'name' | 'line' | 'open'> {
  /** Code’s session that looks or builds. */
  session?: string
  /** The whole of it, as Code’s own screen draws it. */
  view?: unknown
}

/** How the design’s build stands; undefined when it was never sent to Code. */
export function buildNow(_project: DesignProject): Promise<BuildView | undefined> {
  throw new Error('not here yet')
}

/** Says something to the session that builds it. */
export function sayToBuild(_project: DesignProject, _text: string): Promise<void> {
  throw new Error('not here yet')
}

export function stopBuild(_project: DesignProject): Promise<void> {
  throw new Error('not here yet')
}
