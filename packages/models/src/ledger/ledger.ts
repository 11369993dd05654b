import type { RunSums } from '#packages/runs'
import type { Store } from '#packages/store'
import { storage } from '../core/storage.ts'
import { monthBalances } from './balances.ts'
import { PROVIDER_LIMIT, spendingSettings } from './limits.ts'
import { cents, sum } from './money.ts'
import { sums } from './sums.ts'
import type { Ledger, PaidProvider, ProviderMonth } from './types.ts'

const LONGEST_WAIT_MS = 3000

/** Without `runs` nothing counts as spent, and everything may be. */
export function ledger(store: Store, runs?: RunSums): Ledger {
  const settings = spendingSettings(store.settings)
  const spent = sums(runs, monthStart)
  const balances = monthBalances({
    state: store.open(storage).state,
    now: store.now,
    monthStart,
  })
  let payees: () => PaidProvider[] = () => []
  const paid = () => payees().filter(({ removed }) => !removed)
  const underWay = new Set<{ usd: number; provider?: string }>()

  /** The estimates of what is under way on the provider of that name, or in all. */
  function heldOn(name?: string) {
    const holds = [...underWay].filter(({ provider }) => !name || provider === name)
    return sum(holds.map(({ usd }) => usd))
  }

  function monthStart(now = store.now()) {
    const day = new Date(now)
    return new Date(day.getFullYear(), day.getMonth()).getTime()
  }

  function limitOf(id: string) {
    return settings.limitOf(id, paid().find((one) => one.id === id)?.limit ?? PROVIDER_LIMIT)
  }

  /** Only a share of a balance needs the balance. */
  async function learn({ id, limit }: PaidProvider) {
    if (settings.limitOf(id, limit).kind === 'share') await balances.learn(id)
  }

  /** A share whose balance isn’t known yet has no limit; its balance is then asked for. */
  function limitNow(provider: PaidProvider): Pick<ProviderMonth, 'limit' | 'rule' | 'of'> {
    const rule = settings.limitOf(provider.id, provider.limit)
    if (rule.kind !== 'share')
      return { limit: rule.kind === 'fixed' ? rule.usd : null, rule, of: null }
    const of = balances.of(provider.id)
    if (of === undefined) void learn(provider)
    return of === undefined
      ? { limit: null, rule, of: null }
      : { limit: cents(of * rule.share), rule, of }
  }

  function providerMonth(provider: PaidProvider): ProviderMonth {
    const { id, name } = provider
    const { limit, rule, of } = limitNow(provider)
    const total = spent.spentOn(name)
    return { id, name, total, limit, left: leftUnder(limit, total + heldOn(name)), rule, of }
  }

  function paidProvider(said: string) {
    return paid().find(({ id, name }) => id === said || name === said)
  }

  return {
    limitOf,
    monthStart,
    total: spent.total,
    byProvider: spent.byProvider,
    runsByProvider: spent.runsByProvider,
    byApp: spent.byApp,
    byModel: spent.byModel,
    setLimit: settings.setLimit,
    setLine: settings.setLine,
    balanceFrom: balances.from,
    forget: balances.forget,
    stop: balances.stop,

    limits: () => ({
      limits: Object.fromEntries(paid().map(({ id }) => [id, limitOf(id)])),
      line: settings.line(),
      limit: limitOf('openrouter'),
    }),

    month() {
      const providers = paid().map(providerMonth)
      const [first, second] = providers
      const only = second ? undefined : first
      const limit = wholeLimit(providers)
      const limited = providers.filter((one) => one.limit !== null)
      return {
        total: spent.total(),
        limit,
        line: settings.line(),
        since: monthStart(),
        left: leftUnder(limit, sum(limited.map(({ total, name }) => total + heldOn(name)))),
        rule: only?.rule ?? (limit === null ? PROVIDER_LIMIT : { kind: 'fixed', usd: limit }),
        of: only?.of ?? null,
        providers,
        removed: payees()
          .filter(({ removed }) => removed)
          .map(({ id, name }) => ({ id, name, total: spent.spentOn(name) }))
          .filter(({ total }) => total > 0),
      }
    },

    monthOf(provider) {
      const payee = paidProvider(provider)
      return payee && providerMonth(payee)
    },

    canSpend(usd = 0, provider) {
      if (!runs) return true
      const more = Math.max(0, usd)
      if (provider === undefined) {
        const limit = wholeLimit(paid().map(limitNow))
        return limit === null || fits(spent.total(), heldOn() + more, limit)
      }
      const payee = paidProvider(provider)
      const limit = payee ? limitNow(payee).limit : null
      if (!payee || limit === null) return true
      return fits(spent.spentOn(payee.name), heldOn(payee.name) + more, limit)
    },

    hold(usd, provider) {
      const hold = { usd: Math.max(0, usd), provider: paidProvider(provider)?.name }
      underWay.add(hold)
      return () => void underWay.delete(hold)
    },

    paidFrom(list) {
      payees = list
    },

    async ready(ms = LONGEST_WAIT_MS) {
      const { promise: waited, resolve } = Promise.withResolvers<void>()
      const timer = setTimeout(resolve, ms)
      timer.unref()
      await Promise.race([waited, Promise.all(paid().map(learn))])
      clearTimeout(timer)
    },
  }
}

/** The known limits of providers as one; null when none is known. */
function wholeLimit(providers: Pick<ProviderMonth, 'limit'>[]) {
  const limits = providers.flatMap(({ limit }) => limit ?? [])
  return limits.length > 0 ? cents(sum(limits)) : null
}

/** At its limit a provider takes nothing more, not even what is free. */
function fits(total: number, more: number, limit: number) {
  return total < limit && total + more <= limit
}

function leftUnder(limit: number | null, total: number) {
  return limit === null ? null : Math.max(0, cents(limit - total))
}
