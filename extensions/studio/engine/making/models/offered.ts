import { mockMode } from '#packages/models'
import { studio } from '../../state/studio.ts'
import type { Way } from '../types/ask.ts'
import type { ModelEntry } from '../types/model.ts'
import { elevenKey } from './keys.ts'
import { onRunware, REGISTRY, upstreamId } from './registry.ts'

/** The models that the person can make with now. */
export function offered(): ModelEntry[] {
  return REGISTRY.filter(isOffered)
}

function isOffered(entry: ModelEntry): boolean {
  const { via, hidden, status, tasks } = entry
  if (hidden || status === 'on-hold' || tasks.length === 0 || via === 'apple') return false
  if (via === 'elevenlabs') return mockMode() || elevenKey() !== undefined
  return runsOn(entry, 'openrouter') || runsOn(entry, 'runware')
}

/** Whether the person’s library runs it there. The mock runs it wherever it could. */
export function runsOn(entry: ModelEntry, way: Way): boolean {
  const air = (entry.via === 'runware' ? entry : onRunware(entry))?.runware?.air
  const could = way === 'runware' ? air !== undefined : entry.via === undefined
  if (!could || mockMode()) return could
  const row = studio().e.models.library.get(upstreamId(entry))
  if (!row || row.gone) return false
  return row.runs.some(
    ({ provider, model }) => provider === way && (way === 'openrouter' || model === air),
  )
}
