import { notHereYet } from '../not-here-yet.ts'
import type { PeopleAnswer } from '../types.ts'

/** One person’s places in all connected services. */
export async function people(_space: string, _words: string): Promise<PeopleAnswer> {
  return notHereYet('people')
}
