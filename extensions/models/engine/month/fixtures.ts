import { notHereYet } from '../not-here-yet.ts'
import type { UsageReads } from '../types.ts'

/** What the file named by MODELS_FIXTURES puts in the month’s place; read anew each time. */
export function monthFixtures(): UsageReads | undefined {
  return notHereYet('monthFixtures')
}
