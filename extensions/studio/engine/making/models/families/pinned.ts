import type { ModelEntry } from '../../types/model.ts'

/** Only that endpoint of OpenRouter’s may run it: its prices are the ones that are shown. */
export function pinned(tag: string): Required<Pick<ModelEntry, 'endpointTag' | 'routing'>> {
  return { endpointTag: tag, routing: { only: [tag] } }
}
