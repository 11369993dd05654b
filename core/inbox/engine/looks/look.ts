import { type FunctionContext, type Job, problemOf } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { outsideAccounts } from '#packages/functions'
import { inbox } from '../bound.ts'
import { EVERY_MS, LOOK_JOB } from '../shared.ts'
import type { Fetched, Looked } from '../types.ts'
import { fetchNew } from './fetch-new.ts'
import { oneLook } from './one-look.ts'

const MINUTE_MS = 60_000

/** What a look of the schedule kept, for the run that shows it. */
const handed = perEngine<{ fetched?: Fetched }>(() => ({}))

/** Whether a look that the person asked for still waits for its turn. */
const pressed = perEngine(() => ({ waits: false }))

/** The work of the look function. */
export async function look(ctx: FunctionContext): Promise<Looked> {
  const { added, services, failed } = await oneLook(() => lookInSteps(ctx))
  return { looked: added, kept: added, failed: 0, waiting: 0, services, trouble: failed }
}

async function lookInSteps({ run }: FunctionContext) {
  const step = run.step('Reading what is new')
  try {
    const fetched = handed().fetched ?? (await fetchNew())
    const { added, failed, upToDate } = fetched
    const also = upToDate ? ` · ${upToDate} brought up to date` : ''
    if (!added && failed[0]) step.failed(failed[0].line)
    else step.done(`${added ? `Kept ${added} new` : 'Nothing new'}${also}`)
    return fetched
  } catch (error) {
    inbox().closed.throwIfAborted()
    step.failed(problemOf(error).line)
    throw error
  }
}

/** The handler of "inbox.look" jobs. */
export async function scheduledLook(_payload: unknown, job: Job): Promise<void> {
  const { e } = inbox()
  if (job.id === LOOK_JOB) {
    // A replay must look when the recording did: at the start, and when it was asked to.
    if (e.flow) return e.jobs.cancel(LOOK_JOB)
    if (job.every !== everyMs()) scheduleLook()
  }
  await lookUnasked()
}

/** Only a look that kept something leaves a run behind. */
async function lookUnasked(begin = () => {}) {
  await oneLook(async () => {
    begin()
    const fetched = await fetchNew()
    if (!fetched.added) return
    handed().fetched = fetched
    try {
      await inbox().e.dispatch('inbox.look', {}, { origin: 'schedule', app: 'inbox' })
    } finally {
      handed().fetched = undefined
    }
  })
}

export function scheduleLook() {
  inbox().e.jobs.schedule('inbox', 'inbox.look', everyMs(), undefined, LOOK_JOB)
}

/** Starts a look and doesn’t wait for it. Pressed again before it begins, it is still one. */
export function lookNow() {
  const { e, closed } = inbox()
  const press = pressed()
  if (press.waits) return
  press.waits = true
  const begin = () => {
    press.waits = false
  }
  outsideAccounts(() => lookUnasked(begin)).catch((error) => {
    if (!closed.aborted) e.log('inbox: a look failed', problemOf(error))
  })
}

/** As the person chose in Settings. */
export function everyMs() {
  const apps = inbox().settings.get<{ inbox?: { every?: number } }>('settings.apps', {})
  const every = apps.inbox?.every ?? 0
  return [5, 15, 60].includes(every) ? every * MINUTE_MS : EVERY_MS
}
