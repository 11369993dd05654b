import { useSyncExternalStore } from 'react'

/**
 * `opening`: the engine is being reached. `silent`: it doesn’t answer, and is asked again.
 * `closed`: there is no token, or it was refused.
 */
export type DoorState = 'opening' | 'open' | 'silent' | 'closed'

/** How it stands with the engine’s door, for whoever draws that or waits for it. */
export const doorState = changing<DoorState>('opening')

export function useDoorState(): DoorState {
  return useSyncExternalStore(doorState.onChange, doorState.now)
}

/** Ends when the door is open or closed. */
export async function doorSettled() {
  while (doorState.now() !== 'open' && doorState.now() !== 'closed') {
    const { promise, resolve } = Promise.withResolvers<void>()
    const leave = doorState.onChange(resolve)
    await promise.finally(leave)
  }
}

function changing<Value>(first: Value) {
  const listeners = new Set<() => void>()
  let value = first

  return {
    now: () => value,
    set(next: Value) {
      if (next === value) return
      value = next
      for (const changed of [...listeners]) changed()
    },
    onChange(changed: () => void) {
      listeners.add(changed)
      return () => void listeners.delete(changed)
    },
  }
}
