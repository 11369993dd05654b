import { setImmediate as nextTurn } from 'node:timers/promises'

/** Of looking at files, before everybody else has a turn. */
const SLICE_MS = 4

/** For a loop over many files: await the answer at each step, and the engine goes on between them. */
export function givingWay(): () => Promise<void> {
  let turn = performance.now()
  return async () => {
    if (performance.now() - turn < SLICE_MS) return
    await nextTurn()
    turn = performance.now()
  }
}
