import { clock, dateWords, type Job, present, type Thing } from '#packages/contracts'
import { changed, spaces } from '../bound.ts'
import type { SpaceFlow } from '../types.ts'
import { held } from './claims.ts'

const DAY = 86_400_000
const PLACE = '#/lab/dashboard/'

/** How often the Lab refreshes the dashboards that the space claims. */
export function flowsOf(space: string): SpaceFlow[] {
  return refreshesOf(space).map(({ dashboard, thing, job }) =>
    present<SpaceFlow>({
      id: dashboard,
      app: 'lab',
      title: `Refresh ${thing.title}`,
      when: timesInWords(job),
      on: job.state !== 'cancelled',
      last: job.last,
      next: job.state === 'cancelled' ? undefined : job.at,
    }),
  )
}

/** Pauses the refresh, or turns it on again. Undefined when the space has no such flow. */
export function setFlow(space: string, flow: string, on: boolean): SpaceFlow | undefined {
  const { jobs, store } = spaces().e
  const job = refreshesOf(space).find(({ dashboard }) => dashboard === flow)?.job
  if (!job) return undefined
  if (!on) jobs.cancel(job.id)
  else if (job.state === 'cancelled') {
    const { id, app, kind, payload, every, last } = job
    const missed = Math.max(0, Math.floor((store.now() - job.at) / every) + 1)
    const at = job.at + missed * every
    jobs.add(present({ id, app, kind, payload, every, last, at }))
  }
  changed(space)
  return flowsOf(space).find(({ id }) => id === flow)
}

type RepeatingJob = Job & { every: number }

function refreshesOf(space: string): { dashboard: string; thing: Thing; job: RepeatingJob }[] {
  const dashboards = held(space).flatMap(({ thing }) =>
    thing.app === 'lab' && thing.kind === 'dashboard' && thing.open.startsWith(PLACE)
      ? [{ dashboard: thing.open.slice(PLACE.length), thing }]
      : [],
  )
  if (dashboards.length === 0) return []
  const jobs = spaces().e.jobs.ofApp('lab')
  return dashboards.flatMap(({ dashboard, thing }) => {
    const job = jobs.find(({ payload }) => dashboardOf(payload) === dashboard)
    return job && repeats(job) ? [{ dashboard, thing, job }] : []
  })
}

function dashboardOf(payload: unknown) {
  return (payload as { dashboard?: unknown } | null | undefined)?.dashboard
}

function repeats(job: Job): job is RepeatingJob {
  return job.every !== undefined && job.every > 0
}

function timesInWords({ every, at }: RepeatingJob) {
  if (every < DAY) return 'Every hour'
  const day = every < 7 * DAY ? 'day' : dateWords(at, { weekday: 'long' })
  return `Every ${day} at ${clock(at)}`
}
