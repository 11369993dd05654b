import { models } from '../bound.ts'
import type { ProviderRecord, Views } from '../types.ts'

/** A connection in short, also one that is off or was never made. */
export function provOf(id: string, views: Views): ProviderRecord {
  const { providers } = models().core
  const view = views.get(id)
  const connection = view ?? providers.get(id)
  const provider = connection?.provider ?? id
  const def = providers.def(provider)
  return {
    id,
    provider,
    name: connection?.name ?? def?.name ?? id,
    logo: view?.logo ?? def?.logo ?? 'generic',
    kind: def?.kind ?? 'key',
  }
}
