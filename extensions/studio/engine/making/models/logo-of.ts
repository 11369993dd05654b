import { studio } from '../../state/studio.ts'
import type { ModelEntry } from '../types/model.ts'
import { upstreamId } from './registry.ts'

/** The id of a model’s mark: that of its row in the library, else its maker’s. */
export function logoOf(entry: ModelEntry): string {
  return studio().e.models.library.get(upstreamId(entry))?.logo ?? entry.provider.toLowerCase()
}
