import type { Engine } from '#packages/engine'
import type { ConnectCore } from '../types.ts'

/** Work that outlives the call which set it off, kept until it ends. */
export function backgroundWork(e: Engine) {
  const working = new Set<Promise<unknown>>()
  const starting = new Set<Promise<unknown>>()
  let closed = false
  e.onClose(() => {
    closed = true
  })

  const background: ConnectCore['background'] = (work, { start = false } = {}) => {
    const ended = work
      .catch((error) => {
        // What was under way at the close finds no store to write to.
        if (!closed) e.log('services: work in the background failed', error)
      })
      .finally(() => {
        working.delete(ended)
        starting.delete(ended)
      })
    working.add(ended)
    if (start) starting.add(ended)
  }

  /** Work may set off more. */
  async function allOf(kept: Set<Promise<unknown>>) {
    while (kept.size) await Promise.all(kept)
  }

  return { background, settled: () => allOf(working), started: () => allOf(starting) }
}
