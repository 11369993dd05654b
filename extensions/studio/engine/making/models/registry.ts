import { notBuilt } from '../../state/not-built.ts'
import type { ModelEntry } from '../types/model.ts'
import type { MakingService } from '../types/records.ts'

/** All that Studio can make with, in the order in which it is offered. */
export const REGISTRY: readonly ModelEntry[] = []

export function entryOf(id: string): ModelEntry | undefined {
  return REGISTRY.find((entry) => entry.id === id)
}

/** The entry as it runs on that service. */
export function entryOn(id: string, via: MakingService): ModelEntry | undefined {
  const entry = entryOf(id)
  return (via === 'runware' && entry && onRunware(entry)) || entry
}

/** How a model of OpenRouter’s runs on Runware: the same record each time; undefined for others. */
export function onRunware(entry: ModelEntry): ModelEntry | undefined {
  return entry.runwareRoute && entry.video ? notBuilt('models on Runware', entry) : undefined
}

/** What OpenRouter and the library call it. */
export function upstreamId({ upstream, id }: ModelEntry): string {
  return upstream ?? id
}
