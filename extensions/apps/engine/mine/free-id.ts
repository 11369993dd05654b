import { type Identity, KEPT_IDS, perEngine } from '#packages/engine'
import { apps } from '../bound.ts'
import { allRows, rowAt } from './rows.ts'

/** Those of the engine’s known extensions that are the person’s own. */
export const ownIdentities = perEngine(() => ({ list: [] as Identity[] }))

/**
 * Whether an id is somebody else’s: an app’s, a connector’s, or the word with which another owner’s
 * functions begin, as Google’s do with “calendar”. `own` is the id under which the functions of the
 * one that asks are registered.
 */
export function isTaken(id: string, own?: string): boolean {
  const { known, registry } = apps().e
  const { list } = ownIdentities()
  return (
    KEPT_IDS.includes(id) ||
    known.extensions.some((identity) => identity.id === id && !list.includes(identity)) ||
    known.connectors.some((connector) => connector.id === id) ||
    [...registry.owners()].some(([name, owner]) => owner !== own && name.startsWith(`${id}.`))
  )
}

/** The id, or with the first number behind it that makes it free for the extension at that path. */
export function freeId(id: string, path: string): string {
  const own = rowAt(path)?.id
  const others = new Set(allRows().flatMap((row) => (row.path === path ? [] : row.id)))
  const isFree = (one: string) => !others.has(one) && !isTaken(one, own)
  return numbered(id, isFree)
}

/** The first of id, id2, id3, … that is free. */
export function numbered(id: string, isFree: (id: string) => boolean): string {
  let free = id
  for (let count = 2; !isFree(free); count++) free = `${id}${count}`
  return free
}
