/** What may be spent on a provider in a month; `share` is of the balance at the month’s start. */
export type SpendingLimit =
  { kind: 'none' } | { kind: 'fixed'; usd: number } | { kind: 'share'; share: number }

/** A connection whose calls cost money. */
export interface PaidProvider {
  /** The connection id. */
  id: string
  /** The name that runs carry. */
  name: string
  /** Holds while the person set none. */
  limit: SpendingLimit
  /** It isn’t connected any more, and spends nothing. */
  removed?: boolean
}

/** One paid provider’s month, in US dollars. */
export interface ProviderMonth {
  id: string
  name: string
  total: number
  /** Null with no limit, and while a share’s balance isn’t known. */
  limit: number | null
  /** Never below 0; null with no limit. */
  left: number | null
  rule: SpendingLimit
  /** The balance that a share is taken of. */
  of: number | null
}

/** The whole month, in US dollars. */
export interface SpendingMonth {
  /** Every run’s cost this month. */
  total: number
  /** The known limits of the paid providers together. */
  limit: number | null
  /** The price above which a call is asked first. */
  line: number
  /** When the month began, in milliseconds. */
  since: number
  left: number | null
  rule: SpendingLimit
  of: number | null
  providers: ProviderMonth[]
  /** Who charged something this month and isn’t connected any more. */
  removed: Pick<ProviderMonth, 'id' | 'name' | 'total'>[]
}

export interface ProviderUse {
  runs: number
  /** How many of them ran on the person’s plan. */
  plan: number
  usd: number
}

export interface ModelUse {
  runs: number
  usd: number
  /** The most runs first. */
  apps: { app: string; runs: number }[]
  /** The mean seconds of its ended runs. */
  secs?: number
}

/**
 * What was spent this calendar month (local time) and whether more may be. Every figure is the
 * runs’ own at the moment it is asked, failed and stopped ones included. It throws nothing; its
 * callers word the refusals.
 */
export interface Ledger {
  /** From here on a balance that is still being read keeps nothing. */
  stop(): void
  limits(): {
    /** By paid provider’s id. */
    limits: Record<string, SpendingLimit>
    line: number
    /** OpenRouter’s. */
    limit: SpendingLimit
  }
  limitOf(id: string): SpendingLimit
  /** A number is a fixed limit; null puts the provider’s default back. */
  setLimit(id: string, limit: SpendingLimit | number | null): void
  setLine(usd: number): void
  /** The first of the month at local midnight; of the month now when no time is given. */
  monthStart(now?: number): number
  total(): number
  month(): SpendingMonth
  /** By id or display name; undefined for a provider that isn’t paid. */
  monthOf(provider: string): ProviderMonth | undefined
  /**
   * Whether `usd` more dollars (0 when absent) may be spent on a provider, named by id or display
   * name, or against all limits together. At the limit even 0 is refused; a provider that isn’t
   * paid, or whose limit isn’t known, always may.
   */
  canSpend(usd?: number, provider?: string): boolean
  /** Counts an estimate as spent until the function that this gives is called. */
  hold(usd: number, provider: string): () => void
  paidFrom(list: () => PaidProvider[]): void
  /** `read` gives a connection’s balance in dollars. */
  balanceFrom(read: (id: string) => Promise<number | undefined>): void
  /** Waits until this month’s shares are known, `ms` (3,000) at most; never fails. */
  ready(ms?: number): Promise<void>
  /** Forgets the balances, so that every share is read again. */
  forget(): void
  /** Dollars by the provider name that runs carry. */
  byProvider(): Map<string, number>
  runsByProvider(): Map<string, ProviderUse>
  /** The largest first. */
  byApp(): { app: string; usd: number }[]
  /** By what runs call their model: a library id, a run id, a helper’s own, or a name. */
  byModel(): Map<string, ModelUse>
}
