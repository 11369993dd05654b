import type { Run } from '#packages/contracts'
import { logs } from './bound.ts'

/** What sums of money need of a run. */
export interface SpentRun {
  id: string
  app: string
  at: number
  /** Its own charge in US dollars, 0 when it has none. */
  usd: number
  model?: { name: string; logo?: string }
  plan: boolean
}

/**
 * The runs since a time, up to now, newest first. Reading each whole would take several times as long, and a
 * month may have a hundred thousand.
 */
export function spentSince(time: number): SpentRun[] {
  const { runs, store } = logs().e
  const rows = runs.query<{ id: string; app: string; started: string; parts: string }>(
    `select id, app, started, json_extract(json, '$.cost', '$.model', '$.plan') as parts
     from @t where started >= ? and started <= ? order by started desc, rowid desc`,
    time,
    store.now(),
  )
  return rows.map(({ id, app, started, parts }) => {
    const [cost, model, plan] = JSON.parse(parts) as [number | null, Run['model'] | null, unknown]
    return {
      id,
      app,
      at: Number(started),
      usd: cost ?? 0,
      plan: Boolean(plan),
      model: typeof model === 'string' ? { name: model } : (model ?? undefined),
    }
  })
}
