import type { Wake } from '#packages/contracts'
import { notBuilt } from '../not-built.ts'

/** Tells the turn that started a job of its end, or begins one; false when it was no turn of the Lab. */
export function wakeLab(wake: Wake): boolean {
  return notBuilt('waking a turn', wake)
}
