import type { LookedPassage } from '#packages/agent'
import { notHereYet } from '../not-here-yet.ts'

/** What the automation agent’s look finds. */
export function looked(_space: string, _words: string): (LookedPassage & { title: string })[] {
  return notHereYet('looked')
}
