import { notHereYet } from '../not-here-yet.ts'
import type { UpdateRow } from '../types.ts'

/** The Version row as it stands. */
export function updateRow(): UpdateRow {
  return notHereYet('updateRow')
}

/** Reads the feed now. */
export async function lookForUpdate(): Promise<UpdateRow> {
  return notHereYet('lookForUpdate')
}

/** A read now and one each day, unless the engine is in memory or under a flow. */
export function startUpdates(): void {
  notHereYet('startUpdates')
}
