import { spaces } from '../bound.ts'

/** The owners besides the connectors whose actions a program may call. */
const ACTION_OWNERS = ['tessary']

/** The functions that a program may call to send or change something, sorted. */
export function programActions(): string[] {
  const { registry, known } = spaces().e
  const owners = new Set(ACTION_OWNERS)
  for (const { id, ways } of known.connectors) if (ways.length > 0) owners.add(id)
  return registry
    .list({ tier: ['action'] })
    .filter(({ name, app }) => owners.has(app) || owners.has(name.split('.', 1)[0] ?? ''))
    .map(({ name }) => name)
    .sort()
}
