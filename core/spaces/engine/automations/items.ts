import type { ProgramTrigger } from '#packages/programs'
import type { SpaceAutomation } from '#packages/spaces'
import { notHereYet } from '../not-here-yet.ts'
import type { SourceItem, TriedItems } from '../types.ts'

/** What one source of a trigger holds now; throws why it can’t be read. */
export async function look(
  _record: SpaceAutomation,
  _source: string,
  _run?: string,
): Promise<SourceItem[]> {
  return notHereYet('look')
}

export async function newestFor(
  _record: SpaceAutomation,
  _trigger: ProgramTrigger | null,
  _run?: string,
): Promise<TriedItems> {
  return notHereYet('newestFor')
}
