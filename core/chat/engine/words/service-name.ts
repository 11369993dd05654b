import { type Named, upperFirst } from '#packages/contracts'
import { type Engine, namesOf } from '#packages/engine'

/** A service as people know it; its id made readable when nothing names it. */
export function serviceName(e: Pick<Engine, 'nameOf' | 'known'>, id: string): string {
  return e.nameOf(id) ?? namesOf(e).nameOf(id) ?? upperFirst(id)
}

/** The services with a connected account. */
export function connectedServices(e: Pick<Engine, 'connected' | 'nameOf' | 'known'>): Named[] {
  return e.connected().map((id) => ({ id, name: serviceName(e, id) }))
}
