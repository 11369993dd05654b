import { TessaryError } from '#packages/contracts'

/**
 * One attempt at a time to connect a provider by its key, whoever makes it: a new one ends the
 * former, so that the key that the person gave last is the one that counts.
 */
export function connectAttempts(nameOf: (id: string) => string) {
  const latest = new Map<string, { controller: AbortController; signal: AbortSignal }>()

  function end(id: string, why: TessaryError) {
    latest.get(id)?.controller.abort(why)
    latest.delete(id)
  }

  /** Its signal ends with the caller’s own, too. */
  function begin(id: string, own?: AbortSignal) {
    end(id, new TessaryError(`${nameOf(id)} was given another key meanwhile.`, { status: 409 }))
    const controller = new AbortController()
    const signal = own ? AbortSignal.any([controller.signal, own]) : controller.signal
    latest.set(id, { controller, signal })
    return signal
  }

  return {
    begin,
    end,
    /** Within the attempt that this signal is of, else within a new one. */
    async within<Answer>(
      id: string,
      own: AbortSignal | undefined,
      work: (signal: AbortSignal) => Promise<Answer>,
    ): Promise<Answer> {
      own?.throwIfAborted()
      const signal = own && latest.get(id)?.signal === own ? own : begin(id, own)
      try {
        return await work(signal)
      } catch (error) {
        signal.throwIfAborted()
        throw error
      }
    },
  }
}
