import { isDeepStrictEqual } from 'node:util'
import { setupOf } from '#packages/engine'
import { apps } from '../bound.ts'
import { ownIdentities } from './free-id.ts'
import { identityOf } from './pin-of.ts'
import { allRows } from './rows.ts'

/**
 * Gives the engine those that can be pinned, behind all others. The lists are others’ too, who
 * replace them while the engine runs.
 */
export function syncKnown() {
  const { known, events } = apps().e
  const own = ownIdentities()
  const next = allRows().flatMap((row) => identityOf(row) ?? [])
  const ids = next.map(({ id }) => id)
  const before = known.extensions.filter((identity) => own.list.includes(identity))
  if (isDeepStrictEqual(before, next) && isDeepStrictEqual(known.local, ids)) return

  const others = known.extensions.filter((identity) => !own.list.includes(identity))
  known.extensions = [...others, ...next]
  known.local = ids
  own.list = next
  events.emit({ kind: 'setup' })
}

/** A pin stays in its place when its extension gets another id. */
export function carryPin(old: string, id: string) {
  const { store, events } = apps().e
  const setup = setupOf(store)
  const pins = Array.isArray(setup.pins) ? setup.pins : []
  if (!pins.includes(old)) return
  const carried = pins.flatMap((pin) => (pin === id ? [] : pin === old ? id : pin))
  store.settings.set('setup', { ...setup, pins: carried })
  events.emit({ kind: 'setup' })
}
