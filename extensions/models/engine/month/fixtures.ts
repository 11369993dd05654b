import { readFileSync } from 'node:fs'
import { z } from 'zod'
import { present } from '#packages/contracts'
import {
  asLimit,
  type ConnectionView,
  cents,
  type PayTier,
  type ProviderMonth,
} from '#packages/models'
import { models } from '../bound.ts'
import type { UsageReads } from '../types.ts'

const RUN = z.object({
  app: z.string(),
  /** Its name, as runs carry it. */
  provider: z.string(),
  cost: z.number().default(0),
  plan: z.boolean().default(false),
  n: z.number().default(1),
})

const PROVIDER = z.object({
  id: z.string(),
  provider: z.string(),
  name: z.string(),
  state: z.enum(['connected', 'failed', 'off']),
  error: z.string().optional(),
  kind: z.enum(['key', 'address', 'mac', 'plan']),
  logo: z.string().optional(),
  /** `ago` is in milliseconds. */
  money: z
    .union([
      z.object({ kind: z.literal('balance'), usd: z.number(), ago: z.number().default(0) }),
      z.object({
        left: z.number(),
        of: z.number().optional(),
        unit: z.string(),
        ago: z.number().default(0),
      }),
    ])
    .optional(),
  /** Only providers with one are paid. */
  rule: z.looseObject({}).optional(),
  /** The balance that a share is taken of. */
  of: z.number().optional(),
})

const FIXTURE = z.object({
  runs: z.array(RUN).default([]),
  providers: z.array(PROVIDER).default([]),
})

type FixtureRun = z.infer<typeof RUN>
type FixtureProvider = z.infer<typeof PROVIDER>

const TIERS: Readonly<Record<FixtureProvider['kind'], PayTier>> = {
  key: 'paid',
  address: 'paid',
  mac: 'free',
  plan: 'subscription',
}

/**
 * What the file named by MODELS_FIXTURES puts in the month’s place, to see the screens with any
 * month; read anew each time. What can’t be read leaves the real month.
 */
export function monthFixtures(): UsageReads | undefined {
  const fixture = fixtureIn(process.env.MODELS_FIXTURES)
  if (!fixture) return undefined
  const { runs, providers } = fixture
  const now = models().e.store.now()
  return {
    ledger: ledgerOf(fixture, models().core.ledger.monthStart(now)),
    views: new Map(providers.map((provider) => [provider.id, viewOf(provider, now)])),
    month: {
      runs: count(runs),
      plans: runs
        .filter(({ plan }) => plan)
        .map(({ app, provider, n }) => ({ app, provider, runs: n })),
    },
  }
}

function fixtureIn(file: string | undefined) {
  if (!file) return undefined
  try {
    return FIXTURE.safeParse(JSON.parse(readFileSync(file, 'utf8'))).data
  } catch {
    return undefined
  }
}

function viewOf(fixture: FixtureProvider, now: number): ConnectionView {
  const { id, provider, name, state, error, kind, logo = provider } = fixture
  return present({
    id,
    provider,
    name,
    state,
    error,
    kind,
    logo,
    key: kind === 'key',
    free: kind === 'mac',
    money: moneyOf(fixture, now),
    at: now,
    role: kind === 'plan' ? 'agent' : 'model',
    way: 'list',
    tier: TIERS[kind],
    makes: [],
    spent: 0,
    ran: 0,
    runs: 0,
    only: 0,
  })
}

function moneyOf({ money }: FixtureProvider, now: number): ConnectionView['money'] {
  if (!money) return { kind: 'none' }
  const at = now - money.ago
  if ('usd' in money) return { kind: 'balance', usd: money.usd, at }
  const { left, of, unit } = money
  return present({ kind: 'units', left, of: of || undefined, unit, at })
}

function ledgerOf(
  { runs, providers }: z.infer<typeof FIXTURE>,
  since: number,
): UsageReads['ledger'] {
  const months = providers.flatMap((provider) => providerMonth(provider, runs) ?? [])
  const limits = months.flatMap(({ limit }) => limit ?? [])
  const apps = [...Map.groupBy(runs, ({ app }) => app)]
  const providersRan = [...Map.groupBy(runs, ({ provider }) => provider)]
  return {
    month: () => ({
      total: costOf(runs),
      limit: limits.length > 0 ? cents(limits.reduce((all, limit) => all + limit)) : null,
      line: 1,
      since,
      left: null,
      rule: { kind: 'none' },
      of: null,
      providers: months,
      removed: [],
    }),
    runsByProvider: () =>
      new Map(
        providersRan.map(([name, of]) => [
          name,
          { runs: count(of), plan: count(of.filter(({ plan }) => plan)), usd: costOf(of) },
        ]),
      ),
    byApp: () =>
      apps
        .map(([app, of]) => ({ app, usd: costOf(of) }))
        .filter(({ usd }) => usd > 0)
        .sort((a, b) => b.usd - a.usd),
  }
}

/** Undefined for a provider that isn’t paid. */
function providerMonth(
  { id, name, rule: said, of }: FixtureProvider,
  runs: FixtureRun[],
): ProviderMonth | undefined {
  if (!said) return undefined
  const rule = asLimit(said)
  const total = costOf(runs.filter(({ provider }) => provider === name))
  const share = rule.kind === 'share' && of !== undefined ? cents(rule.share * of) : null
  const limit = rule.kind === 'fixed' ? rule.usd : share
  return {
    id,
    name,
    total,
    limit,
    left: limit === null ? null : Math.max(0, cents(limit - total)),
    rule,
    of: rule.kind === 'share' ? (of ?? null) : null,
  }
}

function count(runs: FixtureRun[]): number {
  return runs.reduce((all, { n }) => all + n, 0)
}

function costOf(runs: FixtureRun[]): number {
  return runs.reduce((all, { n, cost }) => all + n * cost, 0)
}
