import { runId, runParts } from '../facts/run-id.ts'
import type { Section } from '../facts/sections.ts'
import type { Connection, PayTier, Providers } from '../providers/types.ts'
import type { LibraryRows } from './rows.ts'
import type { LibraryModel, LibraryRow, ModelRun, ProviderRun } from './types.ts'

/** What the library reads of the person’s connections. */
export type LibraryProviders = Pick<Providers, 'conns' | 'def'>

const TIERS: readonly PayTier[] = ['free', 'paid', 'subscription']

/**
 * The library as it stands at one moment: the connections are read once, however many models are
 * then asked for. `without` is a connection that counts as running nothing.
 */
export function reading(rows: LibraryRows, providers: LibraryProviders, without?: string) {
  const connected = new Map<string, Connection>()
  for (const conn of providers.conns()) if (conn.state === 'connected') connected.set(conn.id, conn)

  /** The provider definition that a connection is of. */
  const kindOf = (connection: string) => connected.get(connection)?.provider ?? connection
  const nameOf = (id: string) => connected.get(id)?.name ?? providers.def(kindOf(id))?.name ?? id

  function view(row: LibraryRow): LibraryModel {
    const runs = row.runs
      .filter(({ provider }) => provider !== without && connected.has(provider))
      .sort(byCost)
    const best = runs.find((run) => run.tier !== 'subscription')
    const { price, tokens } = best ?? row.ref
    return {
      ...row.facts,
      id: row.id,
      pick: row.pick,
      runs,
      providers: runs.map((run) => run.provider),
      price,
      ...(tokens && { tokens }),
      gone: runs.length === 0,
      ...(runs.length === 0 && whenGone(row)),
      at: row.at,
    }
  }

  function whenGone({ was, could = [], runs }: LibraryRow) {
    const all = new Set([...could, ...runs.map((run) => kindOf(run.provider))])
    return { ...(was && { was }), ...(all.size > 0 && { could: [...all] }) }
  }

  function runOn(model: LibraryModel, runner: ProviderRun): ModelRun {
    const { id, price: _, tokens: __, ...facts } = model
    const { provider, tier, price, tokens } = runner
    const kind = kindOf(provider)
    return {
      ...facts,
      id: runId(provider, id),
      model: id,
      provider,
      kind,
      providerName: nameOf(provider),
      mark: providers.def(kind)?.logo ?? 'generic',
      runner,
      tier,
      price,
      ...(tokens && { tokens }),
    }
  }

  function all(section?: Section) {
    const fits = (row: LibraryRow) => !section || row.facts.section === section
    return rows.listed().filter(fits).map(view)
  }

  function get(id: string) {
    const row = rows.get(id) ?? rows.get(runParts(id)?.model ?? '')
    return row && !row.removed ? view(row) : undefined
  }

  /** The first model that a connection runs under this name of its own. */
  function named(provider: string, name: string) {
    return all().find((model) => model.runs.some(isRun(provider, name)))
  }

  return {
    all,
    get,
    view,
    named,
    kindOf,
    nameOf,
    connected: (id: string) => connected.has(id),
    run(id: string) {
      const parts = runParts(id)
      const model = parts && (get(parts.model) ?? named(parts.provider, parts.model))
      const runner = model?.runs.find(({ provider }) => provider === parts?.provider)
      return model && runner && runner.tier !== 'subscription' ? runOn(model, runner) : undefined
    },
    runsOf: (model: LibraryModel) =>
      model.runs.filter((run) => run.tier !== 'subscription').map((run) => runOn(model, run)),
  }
}

export type Reading = ReturnType<typeof reading>

export function isRun(provider: string, name: string) {
  return (run: ProviderRun) => run.provider === provider && run.model === name
}

/** Free first, a plan’s last; then the cheaper, and the older. */
function byCost(a: ProviderRun, b: ProviderRun) {
  const [one, other] = [a.price?.usd ?? Number.MAX_VALUE, b.price?.usd ?? Number.MAX_VALUE]
  return TIERS.indexOf(a.tier) - TIERS.indexOf(b.tier) || one - other || a.at - b.at
}
