import { useSyncExternalStore } from 'react'

/** Where the person is: `#/<id>/<route>`. */
export interface Place {
  /** The screen’s; "" where the address names none. */
  id: string
  /** "" at its start. */
  route: string
}

export function placeOf(hash: string): Place {
  const [, id = '', route = ''] = /^#\/([^/]*)\/?(.*)$/s.exec(hash) ?? []
  return { id, route }
}

/** The address of a screen, or of a place in it. */
export function addressOf({ id, route }: Place): string {
  return route ? `#/${id}/${route}` : `#/${id}`
}

/** The parts of a route as they were before `routeOf`. */
export function partsOf(route: string): string[] {
  return route.split('/').filter(Boolean).map(decoded)
}

export function routeOf(...parts: string[]): string {
  return parts.map(encodeURIComponent).join('/')
}

/** Leads to a place: "#/chat/1". */
export function go(place: string) {
  location.hash = place
}

export function usePlace(): Place {
  return placeOf(useSyncExternalStore(onMove, () => location.hash))
}

function onMove(moved: () => void) {
  addEventListener('hashchange', moved)
  return () => removeEventListener('hashchange', moved)
}

/** A link may have been cut, or typed by hand: then the part is what stands there. */
function decoded(part: string) {
  try {
    return decodeURIComponent(part)
  } catch {
    return part
  }
}
