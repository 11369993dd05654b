import { notHereYet } from '../not-here-yet.ts'

/** A run of the automation goes on that isn’t a try. */
export function isGoing(_automation: string): boolean {
  return notHereYet('isGoing')
}
