import type { FeatureState } from '../types/feature-state.ts'

export interface HandleCheck {
  free: boolean
  /** Its list names this very device. */
  yours?: true
  /** A phone began it, and can let this computer in. */
  lite?: true
}

/** Which ways are open to a handle. */
export async function handleCheck(n: FeatureState, typed: string): Promise<HandleCheck> {
  throw new Error(`not here yet: ${[n.started, typed]}`)
}
