import { messageOf, type NewThing, type Thing, type ThingRef } from '#packages/contracts'
import type { Events } from '#packages/events'
import { Clock, defineStorage, rows, type StorageDeclaration, type Store } from '#packages/store'
import type { Things, UseHandler } from './types.ts'

/** Columns hold text, and as text a time from before September 2001 is later than today. */
const AT = "json_extract(json, '$.at')"
const LATEST_FIRST = `${AT} desc, rowid desc`

const STORAGE = defineStorage({
  id: 'things',
  kind: 'package',
  index: {
    things: rows<Thing>('app', 'kind', 'at', 'within').with(AT, `app, ${AT}`),
    things_filled: rows(),
  },
})

/**
 * What the apps made or keep, in one index. Its rows come from the apps: each can list its
 * things again, and is asked to after the store has rebuilt this index or the app’s own.
 *
 * The store knows of a rebuild only until the engine stops, and that may be before anybody
 * asks for a thing. So `things_filled` names the owners found complete since the last start:
 * each start takes the list and leaves it empty, and an owner that isn’t on it (never looked
 * at, or its list failed) is filled.
 */
export function things(
  store: Store,
  events: Pick<Events, 'emit'>,
  { log = console.error }: { log?(line: string): void } = {},
): Things {
  const { things: table, things_filled: filled } = store.open(STORAGE).index
  const complete = new Set(filled.all().map((owner) => owner.id))
  filled.clear()
  const checkedOwners = new Set<string>()
  const takers = new Map<string, UseHandler>()
  const deleters = new Map<string, Parameters<Things['onDelete']>[1]>()
  const spacesOf: Things['spacesOf'] = { of: () => [] }

  /** Comes before every use: apps declare their storage at any time. */
  function fillMissing() {
    if (store.memory) return
    for (const owner of store.declared()) {
      if (!owner.things || checkedOwners.has(owner.id)) continue
      const rebuilt = store.rebuilt.some((rebuild) => rebuild.owner === owner.id)
      if (rebuilt || !complete.has(owner.id)) {
        fill(owner)
      } else {
        checkedOwners.add(owner.id)
        filled.put({ id: owner.id })
      }
    }
  }

  /** One failing list must not keep the others’ things away; the next start tries it again. */
  function fill(owner: StorageDeclaration) {
    checkedOwners.add(owner.id)
    try {
      const ownerThings = owner.things?.(store.open(owner)) ?? []
      table.batch(() => {
        table.run('delete from @t where app = ?', owner.id)
        for (const thing of ownerThings) table.put({ ...thing, spaces: [] })
        filled.put({ id: owner.id })
      })
      return ownerThings.length
    } catch (error) {
      filled.del(owner.id)
      log(`things: ${owner.id} couldn’t list its things: ${messageOf(error)}`)
      return 0
    }
  }

  function tell({ id, app }: ThingRef) {
    events.emit({ kind: 'thing', id, app })
  }

  function addAll(fields: NewThing[]) {
    fillMissing()
    const added = fields.map(
      (thing): Thing => ({
        ...thing,
        at: thing.at ?? Clock.now(),
        spaces: thing.spaces ?? [],
      }),
    )
    table.batch(() => {
      for (const thing of added) table.put(thing)
    })
    added.forEach(tell)
    return added
  }

  function get(id: string) {
    fillMissing()
    const thing = table.get(id)
    return thing ? { ...thing, spaces: spacesClaiming(id) } : undefined
  }

  function named(ids: string[]) {
    const things = new Map<string, Thing>()
    const missing: string[] = []
    for (const id of new Set(ids)) {
      const thing = get(id) ?? withoutApp(id)
      if (thing) things.set(thing.id, thing)
      else missing.push(id)
    }
    return { things: [...things.values()], missing }
  }

  /** An app’s own answers leave its name out: “m-1” is “inbox:m-1”. */
  function withoutApp(id: string) {
    const apps = table.sql<{ app: string }>('select distinct app from @t')
    const app = apps.find((each) => table.get(`${each.app}:${id}`))?.app
    return app === undefined ? undefined : get(`${app}:${id}`)
  }

  /** A thing is there for everyone, whether or not Spaces can tell of it. */
  function spacesClaiming(id: string) {
    try {
      return spacesOf.of(id)
    } catch (error) {
      log(`things: the spaces of ${id} couldn’t be told: ${messageOf(error)}`)
      return []
    }
  }

  async function hand(thing: Thing, to: string, body?: unknown) {
    const take = takers.get(to)
    return take ? take(thing, body) : { said: `${to} can’t take this yet.` }
  }

  return {
    addAll,
    get,
    named,
    hand,
    spacesOf,

    add: (fields) => addAll([fields])[0] as Thing,

    ref: ({ id, app, kind, title, open }) => ({ id, app, kind, title, open }),

    byApp(app, limit = 1000) {
      fillMissing()
      return table.find('app = ?', [app], LATEST_FIRST, limit)
    },

    inside(id) {
      fillMissing()
      return table.all('within = ?', [id])
    },

    recent(since = 0, limit = 1000) {
      fillMissing()
      return table.find(`${AT} >= ?`, [since], LATEST_FIRST, limit)
    },

    async remove(id, content = false) {
      const thing = get(id)
      if (!thing) return
      if (content) await deleters.get(thing.app)?.(thing)
      table.del(id)
      tell(thing)
    },

    onUse(app, handler) {
      takers.set(app, handler)
    },

    async use(id, to, body) {
      const thing = get(id)
      return thing && hand(thing, to, body)
    },

    onDelete(app, handler) {
      deleters.set(app, handler)
    },

    rebuild: () =>
      store
        .declared()
        .filter((owner) => owner.things)
        .reduce((sum, owner) => sum + fill(owner), 0),

    clear: () => table.clear(),
  }
}
