import { notBuilt } from '../../not-built.ts'

/** The paths of the tables in a place, the newest first. */
export async function tablesIn(pile: string): Promise<string[]> {
  return notBuilt('the tables of a place', pile)
}
