import type { Waker } from '#packages/functions'
import { notHereYet } from '../not-here-yet.ts'

/** A background job that the agent started has ended. */
export function wakeSetUp(..._wake: Parameters<Waker>): ReturnType<Waker> {
  return notHereYet('wakeSetUp')
}
