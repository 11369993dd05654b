import type { Caller, FunctionDef } from '#packages/contracts'
import { isCovered } from '../automations/gate.ts'
import { goingRuns } from './going.ts'

/**
 * Whether the person’s approval of a program covers a call, so that nobody is asked again: it does
 * for what the program names, called by that very run. What an agent or a called function calls
 * under the same run is no call of the program. A run that began before the person paused the
 * automation, or approved another revision, asks from then on.
 */
export function approvedCall(
  { name }: Pick<FunctionDef, 'name'>,
  { run = '', agent, automation }: Caller,
): boolean {
  const going = goingRuns().get(run)
  if (!going || agent !== undefined || automation?.id !== going.automation) return false
  return going.calls.has(name) && isCovered(going.automation, going.revision)
}
