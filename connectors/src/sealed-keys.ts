import { randomBytes } from 'node:crypto'
import type { Engine } from '#packages/engine'

const KEPT_MS = 10 * 60_000

/**
 * Keys on their way to a function that connects something. What a call is given lands in runs, logs
 * and traces, so its key is swapped for an id as it is read, and taken back once, when it runs.
 */
export function sealedKeys({ after }: Pick<Engine, 'after'>) {
  const keys = new Map<string, string>()

  return {
    /** Undefined for no key. */
    seal(given: string | undefined) {
      const key = given?.trim()
      if (!key) return undefined
      const id = `sealed-${randomBytes(6).toString('hex')}`
      keys.set(id, key)
      after(KEPT_MS, 'connectors: forgetting a key', () => keys.delete(id))
      return id
    },
    take(id: string | undefined) {
      const key = id && keys.get(id)
      if (id) keys.delete(id)
      return key
    },
  }
}
