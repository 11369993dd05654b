import { norm, runParts } from '#packages/models'
import { studio } from '../../state/studio.ts'
import { upstreamId } from '../models/registry.ts'
import type { ModelEntry } from '../types/model.ts'

/**
 * The model that somebody names: by its id, by a run’s ("@openrouter/google/veo-3.1"), by any name that
 * the person’s library knows, or by the one that Studio shows.
 */
export function entryNamed(name: string, entries: readonly ModelEntry[]): ModelEntry | undefined {
  const id = runParts(name)?.model ?? name
  const own = entries.find((entry) => entry.id === id || idsOf(entry).includes(id))
  if (own) return own
  const libraryId = studio().e.models.library.resolve(name)?.id
  const plain = norm(name)
  return (
    entries.find((entry) => upstreamId(entry) === libraryId) ??
    entries.find((entry) => plain && [entry.name, entry.id].map(norm).includes(plain))
  )
}

/** What its services call it. */
function idsOf(entry: ModelEntry): (string | undefined)[] {
  return [upstreamId(entry), entry.runware?.air, entry.runwareRoute?.runware.air]
}
