import type { Runs } from '#packages/runs'

/** Aborts when the run is stopped, until it is forgotten. */
export function stopSignal(runs: Pick<Runs, 'onEnded' | 'isStopped'>, run: string) {
  const stop = new AbortController()
  const forget = runs.onEnded(({ id }) => {
    if (id === run && runs.isStopped(run)) stop.abort()
  })
  return { signal: stop.signal, forget }
}
