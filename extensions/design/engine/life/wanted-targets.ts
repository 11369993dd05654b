import { type TargetId, targetChange, targetFromWords } from '#packages/parts/src/design/devices.ts'
import type { DrawAsk } from '../types/drawing.ts'

/**
 * The targets that a design has once the request is drawn: its own and those that the request adds.
 * For an empty design nobody chose any, so the request’s words decide.
 */
export function wantedTargets(
  targets: TargetId[],
  { scope, request, add = [] }: DrawAsk,
  isEmpty: boolean,
): TargetId[] {
  if (add.length === 0 && scope.kind === 'project' && isEmpty) {
    return (targets.join() === 'desktop' && targetFromWords(request)) || targets
  }
  const turnsInto = add.length === 0 && scope.kind === 'project' ? targetChange(request) : undefined
  return [...new Set([...targets, ...add, ...(turnsInto ?? [])])]
}
