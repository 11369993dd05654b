import { studio } from '../state/studio.ts'
import type { JobStatus } from '../types/job.ts'
import type { Montage } from '../types/montage.ts'
import type { MontageView } from '../types/view.ts'

/** How many renders of all montages are looked at. */
const MOST_RENDERS = 200

interface Render {
  montage: string
  status: JobStatus
  progress: number
  finished: number | null
}

/** The latest first, without their clips: the window asks several times a second during a render. */
export function latestRenders(): Render[] {
  return studio().jobs.sql<Render>(
    `select json_extract(json, '$.payload.montage') as montage, status,
       json_extract(json, '$.progress') as progress, json_extract(json, '$.finished') as finished
     from @t where type = 'render' order by rowid desc limit ?`,
    MOST_RENDERS,
  )
}

/** Whether a montage is being rendered, and whether that failed since it last went well. */
export function renderState(
  { id, rendered = 0 }: Montage,
  renders = latestRenders(),
): Pick<MontageView, 'rendering' | 'failed'> {
  const own = renders.filter(({ montage }) => montage === id)
  const open = own.find(({ status }) => status === 'queued' || status === 'running')
  if (open) {
    const rendering = { progress: open.progress, waiting: open.status === 'queued' }
    return { rendering, failed: null }
  }
  const [last] = own
  const isFailure = last && last.status !== 'done' && (last.finished ?? 0) > rendered
  return { rendering: null, failed: isFailure ? 'The last render didn’t work.' : null }
}
