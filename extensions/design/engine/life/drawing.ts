import type { DrawAsk, DrawFailure, StepState } from '../types/drawing.ts'
import type { DesignProject } from '../types/project.ts'

export interface Carriers {
  run?: string
  job?: string
  task?: string
}

/** Marks a design as being drawn. `words` says who draws. */
export function startDrawing(
  _project: DesignProject,
  _ask: DrawAsk,
  _words: string,
  _carriers: Carriers = {},
): DesignProject {
  throw new Error('not here yet')
}

/** Takes the mark off, and keeps why the draw failed. */
export function stopDrawing(_project: string, _failure?: DrawFailure): void {
  throw new Error('not here yet')
}

/**
 * Refuses (409) while the design is being drawn: the draw would lose the change, or the change the
 * draw. Reads the row as it is now, so ask again after every wait.
 */
export function notDrawing(_project: DesignProject, _then = 'Change it'): void {
  throw new Error('not here yet')
}

export interface DrawStep {
  text: string
  state: StepState
  /** The run that shows it too; steps under way show on the design alone. */
  run?: string
}

/** Tells one step of a design’s draw. */
export function stepOn(_project: string, _step: DrawStep): void {
  throw new Error('not here yet')
}
