import { settings } from '../bound.ts'

/** How far back runs tell of a use. */
const DAYS = 30
const DAY_MS = 86_400_000

/** The apps that use each connected connector, by its id. */
export function usedBy(): Record<string, { app: string }[]> {
  const { e } = settings()
  const connected = new Map(e.connected().map((id) => [id, new Set<string>()]))
  const idOf = connectorNames([...connected.keys()])
  const use = (connector: string, app: string | null) => {
    if (app && app !== connector) connected.get(connector)?.add(app)
  }

  for (const { app, needs = [] } of e.registry.list()) {
    for (const connector of needs) use(connector, app)
  }
  for (const { app, provider, caller } of recentUses()) {
    if (provider) use(idOf(provider), app)
    use(app, caller)
  }
  const used = [...connected].filter(([, apps]) => apps.size > 0)
  return Object.fromEntries(used.map(([id, apps]) => [id, [...apps].map((app) => ({ app }))]))
}

/** Runs name a provider as people read it. */
function connectorNames(ids: string[]): (provider: string) => string {
  const { nameOf } = settings().e
  const byName = new Map(ids.map((id) => [nameOf(id) ?? id, id]))
  return (provider) => byName.get(provider) ?? provider
}

/** Which app ran on what, and for which app, the latest first. */
function recentUses() {
  const { runs, store } = settings().e
  return runs.query<{ app: string; provider: string | null; caller: string | null }>(
    `select run.app, json_extract(run.json, '$.provider') as provider, parent.app as caller
     from @t as run left join @t as parent on parent.id = run.parent
     where run.started >= ? group by 1, 2, 3 order by max(run.started) desc`,
    BigInt(store.now() - DAYS * DAY_MS),
  )
}
