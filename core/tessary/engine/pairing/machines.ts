import type { FeatureState } from '../types/feature-state.ts'
import type { Pairing } from '../types/pairing.ts'

export interface MachineJoin {
  /** The text that the machine is given as `TESSARY_JOIN`. */
  join: string
  /** What the pairing is asked for by. */
  hash: string
}

export type MachineJoinState =
  | { state: 'gone' | 'expired' | 'open' }
  | { state: 'joined'; device: { id: string; name: string } }
  | { state: 'refused'; why?: Pairing['why'] }
  | { state: 'offered'; choices: string[] }

/** Opens a pairing for a container machine. */
export async function startMachineJoin(n: FeatureState): Promise<MachineJoin> {
  throw new Error(`not here yet: ${n.started}`)
}

export function machineJoinOf(n: FeatureState, hash: string): MachineJoinState {
  throw new Error(`not here yet: ${[n.started, hash]}`)
}

export async function acceptMachine(
  n: FeatureState,
  hash: string,
  pick: unknown,
): Promise<MachineJoinState> {
  throw new Error(`not here yet: ${[n.started, hash, pick]}`)
}
