import { perEngine } from '#packages/engine'
import { studio } from '../../state/studio.ts'
import { aiKey, runwareKey } from '../models/keys.ts'
import { mockMode } from '../rules/mock-mode.ts'
import type { Way } from '../types/ask.ts'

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
  const usd = readBalance(way, now)
  reads().set(way, { at: now, usd })
  return usd
}

async function readBalance(way: Way, since: number): Promise<number | undefined> {
  const { e } = studio()
  const { providers } = e.models
  const { promise: tooLong, resolve } = Promise.withResolvers<undefined>()
  const stopTimer = e.after(LONGEST_MS, 'studio: reading a balance', () => resolve(undefined))
  const usd = await Promise.race([providers.balance(way).catch(() => undefined), tooLong])
  stopTimer()
  // A read that fails gives what was last told, which may be long spent.
  const money = providers.get(way)?.money
  return money?.kind === 'balance' && money.at >= since ? usd : undefined
}
