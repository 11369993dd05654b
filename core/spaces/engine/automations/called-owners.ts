import { callsIn } from '#packages/programs'
import { spaces } from '../bound.ts'
import { actOf } from '../runs/act-words.ts'
import type { CalledOwner } from '../types.ts'

/** What a program calls in other apps and connectors, by whose functions they are. */
export function callsOf(program: string): CalledOwner[] {
  const { registry, known, nameOf } = spaces().e
  const owners = new Map<string, Omit<CalledOwner, 'does'> & { does: Set<string> }>()
  for (const name of callsIn(program)) {
    const fn = registry.get(name)
    if (!fn || fn.app === 'spaces') continue
    const extension = known.extensions.find(({ id }) => id === fn.app)
    const isConnector = known.connectors.some(({ id }) => id === fn.app)
    const owner = owners.get(fn.app) ?? {
      id: fn.app,
      name: (isConnector ? nameOf(fn.app) : extension?.name) ?? fn.app,
      is: isConnector ? ('connector' as const) : ('workspace' as const),
      does: new Set(),
    }
    owner.does.add(actOf(name, true))
    owners.set(fn.app, owner)
  }
  return [...owners.values()].map((owner) => ({ ...owner, does: [...owner.does].join(', ') }))
}
