import type { PillList } from '#packages/models'
import { notBuilt } from '../not-built.ts'

/** Who may think for the Lab, the coding helpers on the person’s plans first. */
export async function labPill(): Promise<PillList & { usual: string }> {
  return notBuilt('who may think for the Lab')
}
