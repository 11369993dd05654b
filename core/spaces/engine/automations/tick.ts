import { notHereYet } from '../not-here-yet.ts'

/** The handler of the job `JOB`, registered `alongside`: it waits for the whole run. */
export async function onTick(_payload: unknown): Promise<void> {
  notHereYet('onTick')
}
