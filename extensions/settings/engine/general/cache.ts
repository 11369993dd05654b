import { notHereYet } from '../not-here-yet.ts'

/** Empties the home’s cache; throws while something works. Answers the line to show. */
export async function clearCache(): Promise<string> {
  return notHereYet('clearCache')
}
