import { notHereYet } from '../not-here-yet.ts'

/** Runs the next turn of a session: the work of the job “code.change”. */
export async function work(_payload: { session: string }): Promise<void> {
  return notHereYet('work')
}
