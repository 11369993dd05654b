import { fewAtOnce } from '#packages/contracts'
import { perEngine } from '#packages/engine'

/** Most of them only wait for a service. */
const MOST = 16

interface UnderWay {
  stop: AbortController
  /** Resolves once nothing of it works any more. */
  over: Promise<void>
}

/** The requests that this engine makes, those that wait for a place too. */
export const underWay = perEngine(() => new Map<string, UnderWay>())

const places = perEngine(() => fewAtOnce(MOST))

/** Does work as soon as there is a place for it. A stop ends the wait. */
export async function inPlace(signal: AbortSignal, work: () => Promise<void>): Promise<void> {
  const stopped = Promise.withResolvers<void>()
  signal.addEventListener('abort', () => stopped.resolve(), { once: true })
  let working: Promise<void> | undefined
  const turn = places()(async () => {
    if (signal.aborted) return
    working = work()
    await working
  })
  await Promise.race([turn, stopped.promise])
  await working
}
