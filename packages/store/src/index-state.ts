import { createHash } from 'node:crypto'
import type { DatabaseSync } from 'node:sqlite'
import { quoted, tablesIn } from './database.ts'
import { Clock } from './seams.ts'
import type { Rebuilt, StorageDeclaration } from './types.ts'

/** Raised when index.db as a whole must be made anew. */
const INDEX_VERSION = '1'

/**
 * What index.db knows of itself: for each owner the shape of its index tables and the stamp of
 * its files, as they were when the index last agreed with them. `missing` says that the
 * database wasn’t there before.
 */
export function indexState(index: DatabaseSync, missing: boolean) {
  const fresh = !sameVersion(index) || missing
  const read = index.prepare('select stamp, shape from store_meta where id = ?')
  const write = index.prepare(
    `insert into store_meta (id, stamp, shape, at) values (?, ?, ?, ?)
     on conflict (id) do update set stamp = excluded.stamp, shape = excluded.shape, at = excluded.at`,
  )

  return {
    /** Why the owner’s index must be filled anew, if it must. */
    outdated(owner: StorageDeclaration, stamp: () => string): Rebuilt['why'] | undefined {
      if (fresh) return 'a new index'
      const meta = read.get(owner.id)
      if (!meta) return 'not indexed yet'
      if (meta.shape !== shapeOf(owner)) return 'its tables changed'
      return meta.stamp === digest(stamp()) ? undefined : 'its files changed'
    },
    /** Whether the owner’s tables were made for another shape than the one it declares. */
    otherShape(owner: StorageDeclaration) {
      const meta = read.get(owner.id)
      return meta !== undefined && meta.shape !== shapeOf(owner)
    },
    /** Notes that the owner’s index agrees with its files, whose stamp is given. */
    agrees(owner: StorageDeclaration, stamp: string) {
      write.run(owner.id, digest(stamp), shapeOf(owner), BigInt(Clock.now()))
    },
  }
}

export type IndexState = ReturnType<typeof indexState>

function shapeOf({ index = {} }: StorageDeclaration) {
  const tables = Object.entries(index).map(([name, { cols, also = [] }]) => [name, cols, also])
  return digest(JSON.stringify(tables))
}

/** Whether index.db is of this version; empties it when it is of another. */
function sameVersion(index: DatabaseSync) {
  makeMeta(index)
  const meta = index.prepare(`select shape from store_meta where id = '*'`).get()
  const same = !meta || meta.shape === INDEX_VERSION
  if (!same) {
    for (const table of tablesIn(index)) index.exec(`drop table ${quoted(table)}`)
    makeMeta(index)
  }
  index
    .prepare(
      `insert into store_meta (id, stamp, shape, at) values ('*', '', ?, ?)
       on conflict (id) do update set shape = excluded.shape`,
    )
    .run(INDEX_VERSION, BigInt(Clock.now()))
  return same
}

function makeMeta(index: DatabaseSync) {
  index.exec(
    'create table if not exists store_meta (id text primary key, stamp text, shape text, at integer)',
  )
}

function digest(text: string) {
  return createHash('sha1').update(text).digest('hex').slice(0, 16)
}
