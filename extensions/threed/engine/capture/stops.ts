import { once } from 'node:events'

/** The work’s result, unless the signal comes first; the work itself goes on then. */
export function beforeStop<Result>(work: Promise<Result>, signal: AbortSignal): Promise<Result> {
  return Promise.race([work, stopOf(signal)])
}

async function stopOf(signal: AbortSignal): Promise<never> {
  if (!signal.aborted) await once(signal, 'abort')
  throw signal.reason
}
