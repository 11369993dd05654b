import type { ListedModel, TokenRates } from '../facts/types.ts'
import type { TokenUse } from './types.ts'

/** US dollars per token. */
export interface CacheRates extends TokenRates {
  read: number
  write: number
}

/** What the listing doesn’t tell is as most services have it. */
export function withCache(rates: TokenRates, listed: ListedModel | undefined): CacheRates {
  const { input_cache_read = rates.in / 10, input_cache_write = rates.in * 1.25 } =
    listed?.pricing ?? {}
  return { ...rates, read: input_cache_read, write: input_cache_write }
}

/** Of an answer that came to its end: `usage.in` holds the cached and the written words too. */
export function costByRates(usage: TokenUse, rates: CacheRates | null) {
  if (!rates) return null
  const { cached = 0, written = 0 } = usage
  const fresh = usage.in - cached - written
  return fresh * rates.in + cached * rates.read + written * rates.write + usage.out * rates.out
}
