import type { By, FunctionResult } from '#packages/contracts'
import type { BuildPick, DesignProject } from '../types/project.ts'
import type { Call } from './places.ts'

/** Has Code build a design in the place that the pick names. */
export function buildThis(
  _project: DesignProject,
  _pick: BuildPick,
  _by: By | undefined,
  _call: Call,
  _options: { lead?: string } = {},
): Promise<FunctionResult> {
  throw new Error('not here yet')
}
