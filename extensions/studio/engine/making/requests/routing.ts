import { present } from '#packages/contracts'
import type { ModelEntry } from '../types/model.ts'

/** By whom OpenRouter may have a model run; undefined when nothing was settled. */
export function routing({
  routing: rules,
  route,
}: ModelEntry): Record<string, unknown> | undefined {
  if (!rules) return undefined
  const { only, order, requireParameters, deny } = rules
  if (route === 'image')
    return { ...(only ? { only } : present({ order })), allow_fallbacks: false }
  return present({
    only,
    order,
    allow_fallbacks: false,
    require_parameters: requireParameters || undefined,
    data_collection: deny ? 'deny' : undefined,
  })
}
