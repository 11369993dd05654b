import { endLeftOver } from '#packages/helpers'
import { code } from '../bound.ts'
import type { CodeSession } from '../types.ts'
import { isLive, STOPPED, staying } from './live.ts'
import { findSession, norm, putQuietly } from './rows.ts'
import { askEntries } from './thread.ts'
import { finish } from './turn/finish.ts'

const LEFT = "state not in ('working', 'waiting') and json_extract(json, '$.pid') is not null"

/** Ends what the last run of the engine left active, left-over helpers first. */
export async function recover(): Promise<void> {
  const { e, sessions } = code()
  const orphans = sessions
    .all("state in ('working', 'waiting')")
    .map(norm)
    .filter(({ id }) => !isLive(id))
  await Promise.all(sessions.all(LEFT).map(norm).map(endLeft))
  // First of all: a job of theirs that comes due would begin a turn.
  for (const { job } of orphans) if (job) e.jobs.cancel(job)
  await Promise.all(
    orphans.map(async (session) => {
      try {
        await recoverOne(session)
      } catch (error) {
        e.log(`code: ending session ${session.id}, which was left at work, failed`, error)
      }
    }),
  )
}

/** What ran on after a session’s turn. */
async function endLeft({ id, pid, helper }: CodeSession) {
  if (staying().has(id) || isLive(id)) return
  if (pid !== undefined) await endLeftOver(pid, helper)
  const session = findSession(id)
  if (session) putQuietly({ ...session, pid: undefined, background: undefined })
}

async function recoverOne({ id, pid, helper }: CodeSession) {
  // A helper whose engine crashed works on, with nobody to see it.
  if (pid !== undefined) await endLeftOver(pid, helper)
  const { asks } = code().e
  for (const { call } of askEntries(id)) {
    if (asks.get(call.id)?.state === 'waiting') asks.answer(call.id, 'no')
  }
  await finish(id, STOPPED, { closed: true })
}
