import type { EngineEvent } from '#packages/contracts'
import type { FeatureState } from '../types/feature-state.ts'

/** The ids of the threads that events are about, each once. */
export function threadsTouched(_n: FeatureState, _events: readonly EngineEvent[]): string[] {
  throw new Error('not here yet')
}
