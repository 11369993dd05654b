import { log } from './device/told.ts'
import type { FeatureState } from './types/feature-state.ts'

/** Lets work go on by itself; a failure is logged under what it was. */
export async function background(n: FeatureState, what: string, work: () => unknown) {
  try {
    await work()
  } catch (error) {
    if (!n.closed.aborted) log(n, `${what} failed`, error)
  }
}
