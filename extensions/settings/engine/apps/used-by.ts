import { notHereYet } from '../not-here-yet.ts'

/** The apps that use each connected connector, by its id. */
export function usedBy(): Record<string, { app: string }[]> {
  return notHereYet('usedBy')
}
