import type { Card, FunctionContext } from '#packages/contracts'
import type { DesignProject } from '../types/project.ts'

/** How a function’s run calls another one. */
export type Call = FunctionContext['call']

export interface CodePlace {
  /** Code’s id of the project. */
  project: string
  name: string
}

/** Adds the design’s own folder to Code. */
export function addHere(
  _project: DesignProject,
  _call: Call,
): Promise<{ added: Card; code: CodePlace }> {
  throw new Error('not here yet')
}

/** The person’s Code projects, without those of the designs themselves. */
export function codeProjects(_call: Call): Promise<{ id: string; name: string; path: string }[]> {
  throw new Error('not here yet')
}
