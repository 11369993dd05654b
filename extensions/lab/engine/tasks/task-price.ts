import { workerOf } from '../calls/who.ts'
import type { LabTaskInput } from '../types/tasks.ts'

/** The US dollars of what `lab.task` is asked for; null when nobody can be had to tell. */
export function taskPrice({ goal, again, by }: LabTaskInput): number | null {
  if (!goal?.trim() || again !== undefined) return 0
  try {
    const { kind, estimate } = workerOf(by)
    return kind === 'helper' ? 0 : (estimate ?? null)
  } catch {
    return null
  }
}
