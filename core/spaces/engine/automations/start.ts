import { LANGUAGE } from '#packages/programs'
import { spaces } from '../bound.ts'
import { approvedCall } from '../runs/approved-call.ts'
import { stopSetUp } from '../set-up/at-work.ts'
import { JOB } from '../shared.ts'
import { armApproved } from './by-person.ts'
import { recordsOf } from './records.ts'
import { onTick } from './tick.ts'

/** Has approved automations start on their own, and do what the person approved without asking. */
export function startAutomations() {
  const { e, files } = spaces()
  // An engine that was cut off left them lying there.
  for (const record of recordsOf()) files.automations.home(record).remove(LANGUAGE)
  const others = e.hooks.approved
  e.hooks.approved = (fn, input, caller) =>
    approvedCall(fn, caller) || (others?.(fn, input, caller) ?? false)
  e.tasks.onStop('spaces', ({ id }) => stopSetUp(id))
  // A recorded day is played back without them.
  if (e.flow) return
  e.jobs.handle(JOB, onTick, { alongside: true })
  armApproved()
}
