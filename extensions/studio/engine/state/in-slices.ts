import { setImmediate as nextTurn } from 'node:timers/promises'
import { studio } from './studio.ts'

/** Milliseconds for which the engine may be held up at a time. */
const SLICE = 15

/** Does short work for each of thousands, and lets the engine answer others meanwhile. The close ends it. */
export async function inSlices<Item>(items: Iterable<Item>, work: (item: Item) => void) {
  const { closed } = studio()
  let begun = performance.now()
  for (const item of items) {
    if (performance.now() - begun > SLICE) {
      await nextTurn()
      begun = performance.now()
    }
    if (closed.aborted) return
    work(item)
  }
}
