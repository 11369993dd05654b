import { background } from '../background.ts'
import { changed } from '../device/told.ts'
import { perState } from '../per-state.ts'
import type { FeatureState } from '../types/feature-state.ts'

/**
 * Something for the view that takes a wait to know, while a view is made at once: it gives what was
 * read last, reads it again by itself, and has the window look again when it is another.
 */
export function lately<T extends string | boolean | undefined>(
  what: string,
  read: (n: FeatureState) => Promise<T>,
): (n: FeatureState) => T | undefined {
  const readings = perState(() => ({ value: undefined as T | undefined, reading: false }))
  return (n) => {
    const state = readings(n)
    if (!state.reading) {
      state.reading = true
      void background(n, what, async () => {
        try {
          const value = await read(n)
          if (value === state.value || n.closed.aborted) return
          state.value = value
          changed(n)
        } finally {
          state.reading = false
        }
      })
    }
    return state.value
  }
}
