import { missing } from '#packages/contracts'
import type { SpaceAutomation } from '#packages/spaces'
import { spaces } from '../bound.ts'

/** Throws a 404. */
export function findRecord(space: string, name: string): SpaceAutomation {
  const record = spaces().files.automations.find(space, name)
  if (record && isProgram(record)) return record
  throw missing(
    `There’s no automation called “${name}” here.`,
    'Open the space to see what it has.',
  )
}

/** One in the trash too. */
export function recordOf(id: string): SpaceAutomation | undefined {
  const record = spaces().files.automations.get(id)
  return record && isProgram(record) ? record : undefined
}

/** As it is now; throws a 404 once it went, so that nothing is written for it any more. */
export function liveRecord(id: string): SpaceAutomation {
  const record = recordOf(id)
  if (record && !record.trashed) return record
  throw missing('That automation is gone.', 'Open the space to see what it has.')
}

/** Those that aren’t in the trash, by name. */
export function recordsOf(space?: string): SpaceAutomation[] {
  return spaces().files.automations.list(space).filter(isProgram)
}

export function putRecord(record: SpaceAutomation): SpaceAutomation {
  spaces().files.automations.put(record)
  return record
}

/** The engine’s workflows keep records of their own in the same folders. */
function isProgram(record: SpaceAutomation): boolean {
  return !('latest' in record)
}
