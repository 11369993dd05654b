import { notBuilt } from '../../not-built.ts'
import type { KeptNote } from '../../types/shelf.ts'

/** What was kept of an experiment and is still on its shelf. */
export function keptOf(experiment: string): Pick<KeptNote, 'kind' | 'name'>[] {
  return notBuilt('what was kept', experiment)
}
