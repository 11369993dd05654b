import type { ModelEntry } from '../types/model.ts'
import type { MakingService } from '../types/records.ts'
import { ELEVEN } from './families/eleven.ts'
import { FLUX_PICTURES } from './families/flux-pictures.ts'
import { VEO } from './families/veo.ts'

/** All that Studio can make with, in the order in which it is offered. */
export const REGISTRY: readonly ModelEntry[] = [...FLUX_PICTURES, ...VEO, ...ELEVEN]

const BY_ID: ReadonlyMap<string, ModelEntry> = new Map(REGISTRY.map((entry) => [entry.id, entry]))

export function entryOf(id: string): ModelEntry | undefined {
  return BY_ID.get(id)
}

/** The entry as it runs on that service. */
export function entryOn(id: string, via: MakingService): ModelEntry | undefined {
  const entry = entryOf(id)
  return (via === 'runware' && entry && onRunware(entry)) || entry
}

const runwareForms = new WeakMap<ModelEntry, ModelEntry>()

/** How a model of OpenRouter’s runs on Runware: the same record each time; undefined for others. */
export function onRunware(entry: ModelEntry): ModelEntry | undefined {
  const { runwareRoute, video } = entry
  if (!runwareRoute || !video) return undefined
  const { modes, knownSkus, ...route } = runwareRoute
  const form = runwareForms.get(entry) ?? {
    ...entry,
    ...route,
    knownSkus,
    via: 'runware',
    routing: undefined,
    runwareRoute: undefined,
    endpointTag: 'runware',
    priceKey: `${entry.id}@runware`,
    video: { ...video, modes },
  }
  runwareForms.set(entry, form)
  return form
}

/** What OpenRouter and the library call it. */
export function upstreamId({ upstream, id }: ModelEntry): string {
  return upstream ?? id
}
