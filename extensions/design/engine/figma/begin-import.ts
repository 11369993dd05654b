import type { DesignProject } from '../types/project.ts'

export interface ImportInput {
  link: string
  /** Ids or names; every frame unless given. */
  frames?: string[]
  /** A reference to the design that takes the frames in; a new one unless given. */
  project?: string
  /** Carries the design’s last import on. */
  again?: boolean
}

/** Settles the design that a Figma file goes into and notes the import on it; nothing is read yet. */
export function beginImport(_input: ImportInput, _run?: string): DesignProject {
  throw new Error('not here yet')
}
