import { EVENT_EVERY_MS } from '../shared.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** Work for phones that many changes ask for: it runs at once, then once a second at most. */
export function atPace(n: FeatureState, what: string, work: () => unknown) {
  let last = 0
  let stop: (() => void) | undefined
  return {
    soon() {
      // A clock that was set back must not hold it up.
      const wait = Math.min(Math.max(last + EVENT_EVERY_MS - n.sw.wall(), 0), EVENT_EVERY_MS)
      stop ??= n.e.after(wait, `tessary: ${what}`, () => {
        stop = undefined
        last = n.sw.wall()
        return work()
      })
    },
    stop() {
      stop?.()
      stop = undefined
    },
  }
}
