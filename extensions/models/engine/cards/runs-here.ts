import { notHereYet } from '../not-here-yet.ts'
import type { RunsHere } from '../types.ts'

/** Whether a model of so many bytes fits in this much memory. */
export function runsHere(_bytes: number | null | undefined, _memory?: number): RunsHere {
  return notHereYet('runsHere')
}
