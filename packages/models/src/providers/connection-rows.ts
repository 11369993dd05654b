import { z } from 'zod'
import type { Store } from '#packages/store'
import { soundRows } from '../core/sound-rows.ts'
import { storage } from '../core/storage.ts'
import type { Connection } from './types.ts'

/** What the ledger, the library and every call rely on. */
const SOUND = z.looseObject({
  provider: z.string(),
  name: z.string(),
  state: z.enum(['connected', 'failed', 'off']),
  free: z.boolean(),
  money: z.looseObject({ kind: z.string() }),
  address: z.string().optional(),
  at: z.number(),
})

/**
 * The rows of providers.json. They are held here, since every question about a model reads them
 * all; nothing else writes their table. A row is replaced, never changed in place.
 */
export function connectionRows(store: Store, log?: (line: string) => void) {
  const home = store.open(storage)
  const table = home.oneFile(home.index.models_providers, home.files.own(), 'providers.json')
  const rows = soundRows(table.all(), SOUND, { file: 'providers.json', log })
  const decisions = new Map<string, number>()
  let clears = 0
  const decided = (id: string) => clears + (decisions.get(id) ?? 0)

  return {
    get: (id: string) => rows.get(id),
    oldest: () => [...rows.values()].sort((a, b) => a.at - b.at),
    put(row: Connection) {
      table.put(row)
      rows.set(row.id, row)
    },
    remove(id: string) {
      table.del(id)
      rows.delete(id)
    },
    clear() {
      clears++
      table.clear()
      rows.clear()
    },
    /** The person connected, changed or removed it: what is still being asked of it is out of date. */
    decide: (id: string) => void decisions.set(id, (decisions.get(id) ?? 0) + 1),
    /** Ask it before a wait; the answer tells after it whether the person left the row alone. */
    watch(id: string) {
      const before = decided(id)
      return () => decided(id) === before
    },
    now: store.now,
  }
}

export type ConnectionRows = ReturnType<typeof connectionRows>
