import { lstatSync } from 'node:fs'
import { join } from 'node:path'
import { blocked, messageOf } from '#packages/contracts'
import { within } from '#packages/os'
import { defineStorage, type StorageDeclaration } from '#packages/store'
import type { Engine } from '../types/engine.ts'
import { cantSwitchOn, type Item } from './installed-item.ts'
import { textsOf } from './values.ts'

/** The storage of installed extensions. What the store was told once holds as long as it is open. */
export function ownStorage({ store }: Engine) {
  const opened = new Set<StorageDeclaration>()

  return {
    /** Opens what an extension declares, or the same again. Refuses (403) what it can’t have. */
    open(item: Item) {
      const declared = declarationOf(item)
      const storage = item.storage ?? declared
      if (JSON.stringify(storage) !== JSON.stringify(declared)) {
        const line = `${item.view.name} declares other folders than when the Tessary started.`
        throw blocked(line, 'Quit the Tessary and open it again, then switch it on.')
      }
      const problem = folderProblem(store, item.dir, storage)
      if (problem) throw cantSwitchOn(item, problem)
      try {
        store.open(storage)
      } catch (error) {
        throw cantSwitchOn(item, messageOf(error))
      } finally {
        // A store that failed half-way holds to this very record.
        if (store.declared().includes(storage)) {
          item.storage = storage
          opened.add(storage)
        }
      }
    },

    /** Whether an app that ships with the Tessary keeps its files in the folder of that name. */
    isShared: (id: string) =>
      store
        .declared()
        .some((other) => other.id === id && other.kind === 'extension' && !opened.has(other)),
  }
}

function declarationOf({ id, manifest }: Item) {
  const entries = Object.entries(manifest?.storage ?? {}).map(([key, names]) => [
    key,
    textsOf(names),
  ])
  return defineStorage({ id, kind: 'extension', ...Object.fromEntries(entries) })
}

/**
 * Why its folders can’t be opened to an extension: the wall opens all that lies below them, and
 * what a link among them leads to. Undefined when they can.
 */
function folderProblem(store: Engine['store'], dir: string, declaration: StorageDeclaration) {
  const { id, own = [], work = [], cache = [] } = declaration
  const { paths } = store
  // The person may keep a folder of their work elsewhere, by a link in its place.
  const linked =
    own.find((name) => hasLink(dir, name, 0)) ??
    work.find((name) => hasLink(paths.work, name, 1)) ??
    cache.find((name) => hasLink(paths.cache, name, 1))
  if (linked) return `its folder “${linked}” is a link`

  for (const other of store.declared()) {
    if (other.id === id) continue
    const shared = other.work?.find((theirs) => work.some((ours) => overlap(theirs, ours)))
    if (shared) return `“${shared}” in Your work is ${other.id}’s`
  }
  return undefined
}

function hasLink(root: string, name: string, from: number) {
  const parts = name.split('/')
  return parts.some((_, at) => {
    const path = join(root, ...parts.slice(0, at + 1))
    return at >= from && lstatSync(path, { throwIfNoEntry: false })?.isSymbolicLink()
  })
}

function overlap(one: string, other: string) {
  const [a, b] = [`/${one.toLowerCase()}`, `/${other.toLowerCase()}`]
  return within(a, b) || within(b, a)
}
