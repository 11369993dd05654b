import { TessaryError } from '#packages/contracts'
import type { Providers } from '#packages/models'

/**
 * Connects one provider by keys that the person pastes, one at a time. Only the latest paste
 * counts, wherever it was pasted, and none after `stop`: what such a one connected all the same is
 * taken back.
 */
export function latestConnect(
  providers: Pick<Providers, 'attempt' | 'connect' | 'get' | 'remove'>,
  id: string,
) {
  let current: AbortController | undefined
  let underWay: Promise<void> = Promise.resolve()

  /** Settles once nothing is under way any more. */
  function stop() {
    current?.abort()
    current = undefined
    return underWay
  }

  return {
    stop,
    settled: () => underWay,

    /** The work must not throw, and shows nothing any more once its signal is aborted. */
    start(work: (signal: AbortSignal) => Promise<void>) {
      const before = stop()
      const attempt = new AbortController()
      const { signal } = attempt
      current = attempt
      underWay = before.then(() =>
        signal.aborted ? undefined : work(providers.attempt(id, signal)),
      )
      return underWay
    },

    /** Throws why it couldn’t, also when it was stopped. */
    async connect(key: string, signal: AbortSignal) {
      const connected = isOn(providers.get(id))
      await providers.connect(id, { key, signal })
      // One that was ended elsewhere has a reason in words, and what came after it stays.
      const stopped = signal.aborted && !(signal.reason instanceof TessaryError)
      if (stopped && !connected) await providers.remove(id)
      signal.throwIfAborted()
    },
  }
}

/** A connection that failed is one all the same. */
export function isOn(connection: ReturnType<Providers['get']>) {
  return connection !== undefined && connection.state !== 'off'
}
