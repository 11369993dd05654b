import { notHereYet } from '../not-here-yet.ts'

/** Ends what the last run of the engine left active, left-over helpers first. */
export async function recover(): Promise<void> {
  return notHereYet('recover')
}
