import type { Thing, UseAnswer } from '#packages/contracts'
import { notHereYet } from '../not-here-yet.ts'

/** Starts a session with a thing that another app hands over. */
export async function take(
  _thing: Thing,
  _options: { project?: string; request?: string } = {},
): Promise<UseAnswer> {
  return notHereYet('take')
}
