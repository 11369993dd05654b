import { present } from '#packages/contracts'
import { endpointTagOf } from '../prices/price-view.ts'
import type { ModelEntry } from '../types/model.ts'

/** By whom OpenRouter may have a model run; undefined when nothing was settled. */
export function routing(entry: ModelEntry): Record<string, unknown> | undefined {
  const { routing: rules, route, endpointTag } = entry
  if (!rules) return undefined
  const { order, requireParameters, deny } = rules
  const only = rules.only?.map((tag) => (tag === endpointTag ? endpointTagOf(entry) : tag))
  if (route === 'image') {
    return { ...(only ? { only } : present({ order })), allow_fallbacks: false }
  }
  return present({
    only,
    order,
    allow_fallbacks: false,
    require_parameters: requireParameters || undefined,
    data_collection: deny ? 'deny' : undefined,
  })
}
