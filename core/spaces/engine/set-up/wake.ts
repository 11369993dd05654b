import { present } from '#packages/contracts'
import type { Waker } from '#packages/functions'
import { withSession } from '../automations/make.ts'
import { recordOf } from '../automations/records.ts'
import { spaces } from '../bound.ts'
import { hearingTurn, lastTurns } from './at-work.ts'
import { begin } from './start.ts'

/** A background job that the agent started has ended. False when its automation is gone. */
export function wakeSetUp(...[{ owner, job, head, text }]: Parameters<Waker>): boolean {
  const last = lastTurns().get(owner.session ?? '')
  const record = last && recordOf(last.id)
  if (!record || record.trashed) return false
  if (hearingTurn(record.id)?.steering.wake(text, head)) return true
  const run = spaces().e.runs.start(
    present({
      app: 'spaces',
      function: 'spaces.automation',
      origin: 'wake' as const,
      what: head,
      input: { job },
    }),
  )
  const words = { text, shown: head, origin: 'wake' }
  begin(withSession(record), last.worker, { title: head.slice(0, 80), run: run.id, words })
  return true
}
