import { perEngine } from '#packages/engine'
import { mockMode } from '#packages/models'
import { studio } from '../../state/studio.ts'
import type { Way } from '../types/ask.ts'
import { aiKey, runwareKey } from './keys.ts'

const FRESH_MS = 60_000
const LONGEST_MS = 5000

interface Read {
  at: number
  usd: Promise<number | undefined>
}

const reads = perEngine(() => new Map<Way, Read>())

/** US dollars left at the service, at most a minute old; undefined when nobody can tell. */
export async function balanceAt(way: Way): Promise<number | undefined> {
  const key = way === 'runware' ? runwareKey() : aiKey()
  if (mockMode() || !key) return undefined
  const now = studio().e.store.now()
  const last = reads().get(way)
  if (last && now - last.at < FRESH_MS) return last.usd
  const usd = readBalance(way)
  reads().set(way, { at: now, usd })
  return usd
}

/** To be called once something was paid there: the next price is shown beside what is left then. */
export function forgetBalance(way: Way) {
  reads().delete(way)
}

async function readBalance(way: Way): Promise<number | undefined> {
  const { e } = studio()
  const { promise: tooLong, resolve } = Promise.withResolvers<undefined>()
  const stopTimer = e.after(LONGEST_MS, 'studio: reading a balance', () => resolve(undefined))
  // `balance` would give what was last told, which may be long spent.
  const reading = e.models.providers.moneyLeft(way).catch(() => undefined)
  const usd = await Promise.race([reading, tooLong])
  stopTimer()
  return usd
}
