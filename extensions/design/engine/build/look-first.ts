import type { By, FunctionResult } from '#packages/contracts'
import type { BuildPick, DesignProject } from '../types/project.ts'
import type { Call } from './places.ts'

/** Has Code look where to build a design, and ask the person before it does. */
export function lookFirst(
  _project: DesignProject,
  _pick: BuildPick,
  _by: By | undefined,
  _call: Call,
): Promise<FunctionResult> {
  throw new Error('not here yet')
}
