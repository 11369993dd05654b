import { routeOf } from '#packages/ui'

/* Where the Inbox’s lists and messages are, after “#/inbox/”. The Inbox begins at For You. */

export const NEW = 'new'

export const AUTOMATIONS = 'automations'

export function automationRoute(id: string): string {
  return routeOf(AUTOMATIONS, id)
}

export function itemRoute(id: string): string {
  return routeOf('item', id)
}

export function labelRoute(label: string, section?: string): string {
  return section ? routeOf('label', label, section) : routeOf('label', label)
}

/** The whole address of a place in the Inbox. */
export function addressAt(route: string): string {
  return route ? `#/inbox/${route}` : '#/inbox'
}

/** A path on the door, with what is asked for; what is absent is left out. */
export function pathWith(path: string, query: Record<string, string | undefined>): string {
  const params = new URLSearchParams()
  for (const [name, value] of Object.entries(query)) if (value) params.set(name, value)
  return params.size > 0 ? `${path}?${params}` : path
}
