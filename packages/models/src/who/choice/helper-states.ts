import { storage } from '../../core/storage.ts'
import type { HelperState, WhoDeps } from '../types.ts'

/** How old a look may be, and how long work waits for a slow provider, in milliseconds. */
const LOOK_AGAIN = 60_000
const PROVIDER_WAIT = 1500

/**
 * Which coding helpers are ready, as the last look found them. What it found is kept, so that the
 * next start of the engine can choose before it has looked.
 */
export function helperStates({ store, helpers, providers, wordsReady }: WhoDeps) {
  const { state } = store.open(storage)
  const states = new Map(Object.entries(state.get<Record<string, HelperState>>('helpers', {})))
  let lookedAt: number | undefined
  let looking: Promise<void> | undefined
  let stopped = false

  async function look(force: boolean) {
    await wordsReady?.()
    const detections = (helpers?.list() ?? []).map(async ({ id }) => {
      const helperState = await helpers?.detect(id).catch(() => undefined)
      states.set(id, helperState ?? 'not_installed')
    })
    // A provider that answers later is seen then; the work doesn’t wait for it.
    const providersLook = providers.look(force).catch(() => {})
    await Promise.all([...detections, atMost(PROVIDER_WAIT, providersLook)])
    if (!stopped) state.set('helpers', Object.fromEntries(states))
  }

  return {
    of: (id: string): HelperState => states.get(id) ?? 'not_installed',
    async refresh(force = false) {
      const now = store.now()
      if (!looking && !force && lookedAt !== undefined && now - lookedAt < LOOK_AGAIN) {
        return wordsReady?.()
      }
      if (!looking) {
        lookedAt = now
        // What was found counts also when it couldn’t be written down.
        looking = look(force)
          .catch(() => {})
          .finally(() => {
            looking = undefined
          })
      }
      return looking
    },
    stop() {
      stopped = true
    },
  }
}

async function atMost(ms: number, work: Promise<void>) {
  const { promise, resolve } = Promise.withResolvers<void>()
  const timer = setTimeout(resolve, ms)
  timer.unref()
  await Promise.race([work, promise])
  clearTimeout(timer)
}
