import { Stopped } from './stopped.ts'

/** Rejects once the run is stopped, for work that goes on without it: `Promise.race([fetching, stopOf(signal)])`. */
export function stopOf(signal: AbortSignal): Promise<never> {
  return new Promise((_, reject) => {
    const stop = () => reject(new Stopped())
    if (signal.aborted) stop()
    signal.addEventListener('abort', stop, { once: true })
  })
}
