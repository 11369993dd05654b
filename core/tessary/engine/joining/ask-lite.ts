import type { FeatureState } from '../types/feature-state.ts'
import type { LiteAsk } from '../types/pairing.ts'

export type LiteView =
  | { state: null }
  | {
      state: LiteAsk['state']
      handle: string
      /** This device’s id. */
      key?: string
      v?: number
      phone?: string
      backup?: true
    }

/** Asks the phone that began a handle’s list to take this computer. */
export async function askLite(n: FeatureState, typed: string, pasted?: string): Promise<LiteView> {
  throw new Error(`not here yet: ${[n.started, typed, pasted]}`)
}

export function liteView(n: FeatureState): LiteView {
  throw new Error(`not here yet: ${n.started}`)
}

export function stopLite(n: FeatureState) {
  throw new Error(`not here yet: ${n.started}`)
}
