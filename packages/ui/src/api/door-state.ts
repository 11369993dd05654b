import { useSyncExternalStore } from 'react'
import { changing } from './changing.ts'

/**
 * `opening`: the engine is being reached. `silent`: it doesn’t answer, and is asked again.
 * `closed`: there is no token, or it was refused.
 */
export type DoorState = 'opening' | 'open' | 'silent' | 'closed'

export const doorState = changing<DoorState>('opening')

export function useDoorState(): DoorState {
  return useSyncExternalStore(doorState.onChange, doorState.now)
}
