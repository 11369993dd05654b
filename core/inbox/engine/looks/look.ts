import type { FunctionContext, Job } from '#packages/contracts'
import { notHereYet } from '../not-here-yet.ts'
import type { Looked } from '../types.ts'

/** The work of the look function. */
export function look(_ctx: FunctionContext): Promise<Looked> {
  return notHereYet('look')
}

/** The handler of "inbox.look" jobs. */
export function scheduledLook(_payload: unknown, _job: Job): Promise<void> {
  return notHereYet('scheduledLook')
}

export function scheduleLook(): void {
  notHereYet('scheduleLook')
}

/** Starts a look and doesn’t wait for it. */
export function lookNow(): void {
  notHereYet('lookNow')
}
