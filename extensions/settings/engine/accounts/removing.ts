import { badInput } from '#packages/contracts'
import { settings } from '../bound.ts'
import type { RemovingPreview } from '../types.ts'

/** What removing one of the person’s providers would change. */
export function removing(id: string): RemovingPreview {
  const { providers, library, who } = settings().e.models
  const connection = providers.get(id)
  if (!connection || connection.state === 'off') {
    throw badInput(`There is no provider called ${id}.`)
  }
  const before = who.defaults()
  const after = library.without(id, () => who.defaults())

  const moves = before.flatMap(({ app, role, label, worker }): RemovingPreview['moves'] => {
    const next = after.find((one) => one.app === app && one.role === role)?.worker
    if (!next || 'refused' in worker) return []
    if ('refused' in next) return [{ label, from: worker.name, to: null, why: next.refused }]
    if (next.id === worker.id && next.providerId === worker.providerId) return []
    const { name, provider, priceWords: price } = next
    return [{ label, from: worker.name, to: { name, provider, price } }]
  })
  return {
    id,
    name: connection.name,
    kind: providers.def(connection.provider)?.kind ?? 'key',
    only: library.runBy(id).only.map(({ name }) => name),
    moves,
  }
}
