import type { TargetId } from '#packages/parts/src/design/devices.ts'
import { isForAll } from '../checks/target-lines.ts'
import type { DrawAsk } from '../types/drawing.ts'

/** The targets that a request is for, of those that the design has. */
export function requestTargets(
  targets: readonly TargetId[],
  { request, added = [], device, on }: DrawAsk,
): TargetId[] {
  if (added.length > 0) return added
  if (targets.length === 1) return [...targets]
  if (device) return [device]
  if (!on || isForAll(request)) return [...targets]
  return targets.includes(on) ? [on] : targets.slice(0, 1)
}
