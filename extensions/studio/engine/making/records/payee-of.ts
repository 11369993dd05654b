import { studio } from '../../state/studio.ts'
import { SERVICE_NAMES } from '../rules/kind-words.ts'
import type { MakingService } from '../types/records.ts'

/** Whose month pays for what a service makes, by the name of the person’s connection to it. */
export function payeeOf(via: MakingService): string {
  return studio().e.models.providers.get(via)?.name ?? SERVICE_NAMES[via]
}
