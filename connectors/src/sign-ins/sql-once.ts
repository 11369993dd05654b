import { notHereYet } from '../not-here-yet.ts'

/** One query on a connection of its own. Throws what the database throws. */
export async function sqlOnce(_link: string, _query: string): Promise<Record<string, unknown>[]> {
  return notHereYet('sqlOnce')
}
