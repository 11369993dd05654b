import type { DesignProject } from '../types/project.ts'

/**
 * The folder that pictures are taken from: while the design is drawn, the files of its last
 * version, unless that one doesn’t know the screen.
 */
export function shotDir(_project: DesignProject, _screen?: string): string {
  throw new Error('not here yet')
}

/** Names the sources that a picture taken now would show. */
export function sourceRev(_project: DesignProject): string {
  throw new Error('not here yet')
}
