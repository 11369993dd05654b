import { z } from 'zod'
import type { Store } from '#packages/store'
import { soundRows } from '../core/sound-rows.ts'
import { storage } from '../core/storage.ts'
import { SECTIONS } from '../facts/sections.ts'
import { byPlace } from './seeds.ts'
import type { LibraryRow } from './types.ts'

/** How many rows one read of the library sees. */
const MOST = 1000

const names = z.array(z.string())
const prices = {
  price: z.looseObject({ usd: z.number(), per: z.string() }).nullable(),
  tokens: z.looseObject({ in: z.number(), out: z.number() }).optional(),
}
const tier = z.enum(['free', 'paid', 'subscription'])

/** What every question about a model relies on. */
const SOUND = z.looseObject({
  at: z.number(),
  facts: z.looseObject({
    name: z.string(),
    section: z.enum(SECTIONS),
    maker: z.looseObject({ id: z.string(), name: z.string() }),
    takes: names,
    makes: names,
    efforts: names.optional(),
    also: names.optional(),
  }),
  aliases: z.record(z.string(), names).optional(),
  could: names.optional(),
  runs: z.array(z.looseObject({ provider: z.string(), model: z.string(), tier, ...prices })),
  ref: z.looseObject(prices),
})

/**
 * The stored rows. They are parsed once and then held here, since every question about a model
 * reads them all; nothing else writes their table. A row is replaced, never changed in place.
 */
export function libraryRows(store: Store, log?: (line: string) => void) {
  const home = store.open(storage)
  const table = home.oneFile(home.index.models_library, home.files.own(), 'library.json')
  const stored = table.all()
  const rows = soundRows(stored, SOUND, { file: 'library.json', log })
  let listed: LibraryRow[] | undefined

  return {
    get: (id: string) => rows.get(id),
    /** Without the picks that were taken out, oldest first. */
    oldest: () =>
      [...rows.values()]
        .sort((a, b) => a.at - b.at)
        .slice(0, MOST)
        .filter((row) => !row.removed),
    /** The same rows in library order. */
    listed() {
      listed ??= this.oldest().sort(byPlace)
      return listed
    },
    lastStored: () => [...rows.values()].reverse().slice(0, MOST),
    put(row: LibraryRow) {
      table.put(row)
      rows.set(row.id, row)
      listed = undefined
      return row
    },
    remove(id: string) {
      table.del(id)
      rows.delete(id)
      listed = undefined
    },
    clear() {
      table.clear()
      rows.clear()
      listed = undefined
    },
    /** There was no row at all, not even one that was passed over. */
    lost: stored.length === 0,
    /** The ids that were ever seeded. */
    seeded: {
      get: () => home.state.get<string[]>('library.seeded', []),
      set: (ids: string[]) => home.state.set('library.seeded', ids),
      forget: () => home.state.del('library.seeded'),
    },
    now: store.now,
  }
}

export type LibraryRows = ReturnType<typeof libraryRows>
