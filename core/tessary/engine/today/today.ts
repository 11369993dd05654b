import type { Caller } from '#packages/contracts'
import type { FeatureState } from '../types/feature-state.ts'
import type { TodayView } from '../types/threads.ts'

/** What a phone opens on: what waits for the person, and what this computer does. */
export async function today(_n: FeatureState, _caller: Caller): Promise<TodayView> {
  throw new Error('not here yet')
}
