import { threed } from '../models/threed.ts'
import { holdStages, releaseStages } from './hold-stages.ts'

/**
 * Does the work of a make that its record tells of, in the background. From this very moment on it can
 * be stopped: by its model, its run, or the engine’s close. The run is one that goes on: reopened, it
 * has another signal.
 */
export function inBackground(
  id: string,
  run: string,
  work: (signal: AbortSignal) => Promise<unknown>,
) {
  const { e, making, closed } = threed()
  const stop = new AbortController()
  making.set(id, stop)
  holdStages(id)
  const signal = AbortSignal.any([stop.signal, e.runs.signalOf(run), closed])
  void work(signal)
    .catch((error) => {
      if (!closed.aborted) e.log(`threed: the make of ${id} couldn’t be ended`, error)
    })
    .finally(() => {
      // The next make may have begun.
      if (making.get(id) !== stop) return
      making.delete(id)
      releaseStages(id)
    })
}
