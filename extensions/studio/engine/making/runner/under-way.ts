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

/** Gives work a place beside the others. */
export const inPlace = perEngine(() => fewAtOnce(MOST))
