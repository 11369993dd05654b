import { perEngine } from '#packages/engine'
import { Clock } from '#packages/store'
import type { ScreenBundle } from '../types/rendering.ts'
import { drawers } from './drawers.ts'
import { buildRuntime, type Runtime } from './runtimes.ts'

export interface KeptBundle {
  key: string
  building: Promise<ScreenBundle>
  used: number
}

const UNUSED_MS = 30 * 60_000

/** What is kept between renders: what was built, by its slot, and the processes that draw. */
export const renderer = perEngine((e) => {
  const bundles = new Map<string, KeptBundle>()
  const processes = drawers()
  const runtimes = new Map<Runtime, Promise<string>>()

  e.onClose(() => processes.endAll())
  e.every(UNUSED_MS, 'design: letting go of unused screens', () => {
    const since = Clock.now() - UNUSED_MS
    for (const [slot, { used }] of bundles) if (used < since) bundles.delete(slot)
    processes.endUnused(since)
  })

  return {
    after: e.after,
    bundles,
    drawers: processes,
    /** React’s script of that kind, made once. */
    async runtime(name: Runtime): Promise<string> {
      const making = runtimes.get(name) ?? buildRuntime(name)
      runtimes.set(name, making)
      try {
        return await making
      } catch (error) {
        runtimes.delete(name)
        throw error
      }
    },
  }
})
