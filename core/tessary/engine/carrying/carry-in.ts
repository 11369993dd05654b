import type { Sender } from '../types/devices.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** Takes what another computer of the person’s carries over; false for what is nothing of that. */
export async function carryIn(_n: FeatureState, _from: Sender, _body: unknown): Promise<boolean> {
  return false
}
