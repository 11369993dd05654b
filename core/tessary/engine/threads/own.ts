import type { Caller } from '#packages/contracts'
import type { FeatureState } from '../types/feature-state.ts'

export interface OwnAnswer {
  status: number
  /** Undefined when the answer is no JSON. */
  body: unknown
}

/** Asks the engine’s own door, as that caller. */
export async function own(
  _n: FeatureState,
  _caller: Caller,
  _method: string,
  _path: string,
  _body?: unknown,
): Promise<OwnAnswer> {
  throw new Error('not here yet')
}
