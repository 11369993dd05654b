import { roundUsd } from '#packages/contracts'
import { setupOf } from '#packages/engine'
import { logs } from './bound.ts'
import { SCOPES, type Span } from './days.ts'
import { between } from './lists.ts'
import { rowsOf } from './rows.ts'
import type { LogsRun, Result } from './types.ts'

/** The apps that close the rail. */
const BOTTOM = ['models', 'logs', 'apps', 'settings']

export interface LogsToday {
  /** When the day began. */
  day: number
  now: number
  runs: LogsRun[]
  summary: Record<Result, number> & { runs: number; spent: number }
  /** How many runs each app has, in the rail’s order. */
  apps: { id: string; runs: number }[]
  /** How many there were. */
  earlier: { yesterday: number; thisWeek: number }
  /** Failed runs that the person hasn’t opened. */
  unseen: number
  /** Some of it ran on the person’s plans. */
  onPlans: boolean
  /** Calls of models that failed. */
  calls: number
}

export function today(): LogsToday {
  const { runs: all, store } = logs().e
  const now = store.now()
  const { from } = SCOPES.today(now)
  const runs = between({ from })
  const rows = rowsOf(runs, runs)
  const have = (result: Result) => rows.filter((row) => row.result === result).length
  return {
    day: from,
    now,
    runs: rows,
    summary: {
      runs: runs.length,
      worked: have('worked'),
      failed: have('failed'),
      waiting: have('waiting'),
      working: have('working'),
      stopped: have('stopped'),
      // Over the runs: a row shows what lies under it too.
      spent: roundUsd(runs.reduce((sum, { cost = 0 }) => sum + cost, 0)),
    },
    apps: appsOf(rows),
    earlier: { yesterday: countIn(SCOPES.yesterday(now)), thisWeek: countIn(SCOPES.week(now)) },
    unseen: all.unseenFailures().length,
    onPlans: rows.some(({ cost }) => cost.kind === 'plan'),
    calls: all.callFailures(from).length,
  }
}

function countIn({ from, to }: Span): number {
  const { query } = logs().e.runs
  const until = to === undefined ? '' : 'and started < ?'
  const times = [from, to].filter((time) => time !== undefined)
  const [found] = query<{ n: number }>(
    `select count(*) as n from @t where started >= ? ${until}`,
    ...times,
  )
  return found?.n ?? 0
}

function appsOf(rows: LogsRun[]): LogsToday['apps'] {
  const order = ['chat', ...setupOf(logs().e.store).pins, ...BOTTOM]
  const place = (id: string) => (order.includes(id) ? order.indexOf(id) : order.length)
  return [...Map.groupBy(rows, ({ app }) => app)]
    .map(([id, { length }]) => ({ id, runs: length }))
    .sort((a, b) => place(a.id) - place(b.id) || a.id.localeCompare(b.id))
}
