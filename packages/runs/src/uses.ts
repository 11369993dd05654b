import { present, type Run } from '#packages/contracts'
import { billionths } from './spent.ts'
import type { RunsQuery } from './types.ts'

/** What one app ran on one model of one provider. */
export interface Use {
  app: string
  /** By the name that runs carry. */
  provider?: string
  /** As its runs call it: an id, or a name. */
  model?: string
  /** On a plan that the person pays for anyway. */
  plan: boolean
  runs: number
  /** In billionths of a dollar, with the part of it that others than `provider` charged. */
  cost: number
  elsewhere: number
  /** How many of the runs have ended, and the milliseconds that those took together. */
  ended: number
  ms: number
  /** When the latest started, also if that one has gone on to another model. */
  last: number
}

type Uses = Map<string, Use>

/** What the runs started since a time did, up to now. Only what is counted is read: an input may be long. */
export function usesSince(query: RunsQuery, time: number, now: number): Uses {
  const uses: Uses = new Map()
  const rows = query<{ app: string; started: string; parts: string }>(
    `select app, started, json_extract(json,
       '$.provider', '$.model', '$.plan', '$.cost', '$.elsewhere', '$.ended') as parts
     from @t where started >= ? and started <= ?`,
    time,
    now,
  )
  for (const { app, started, parts } of rows) {
    const [provider, model, plan, cost, elsewhere, ended] = JSON.parse(parts)
    const run = { app, started: Number(started), provider, model, plan, cost, elsewhere, ended }
    countUse(uses, run, 1)
  }
  return uses
}

type Counted = Pick<
  Run,
  'app' | 'started' | 'provider' | 'model' | 'plan' | 'cost' | 'elsewhere' | 'ended'
>

export function countUse(uses: Uses, run: Counted, times: 1 | -1) {
  const { app, started, cost, elsewhere, ended } = run
  const provider = run.provider || undefined
  const model = (typeof run.model === 'string' ? run.model : run.model?.id) || undefined
  const plan = Boolean(run.plan)
  const key = JSON.stringify([app, provider, model, plan])
  const none = { runs: 0, cost: 0, elsewhere: 0, ended: 0, ms: 0, last: 0 }
  const use = uses.get(key) ?? present({ app, provider, model, plan, ...none })

  use.runs += times
  use.cost += billionths(cost) * times
  for (const dollars of Object.values(elsewhere ?? {})) use.elsewhere += billionths(dollars) * times
  if (ended) {
    use.ended += times
    use.ms += (ended - started) * times
  }
  use.last = Math.max(use.last, started)
  if (use.runs > 0) uses.set(key, use)
  else uses.delete(key)
}
