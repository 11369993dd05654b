import { join } from 'node:path'
import { present } from '#packages/contracts'
import type { LibraryModel } from '#packages/models'
import { diskFiles, keyed } from '#packages/store'
import { models } from '../bound.ts'
import { capturesHere } from '../cards/made-here.ts'
import type { ThreedRow } from '../types.ts'

/** Undefined for a model that makes no 3D models. */
export function threedRow(
  { threed }: LibraryModel,
  missing: ReadonlySet<string>,
): ThreedRow | undefined {
  if (!threed) return undefined
  const { takes, pick, price, open, tier, mac, air } = threed
  return present({
    takes,
    pick,
    price,
    open,
    tier,
    mac: mac && { needs: mac.needs, here: capturesHere() },
    refused: air && missing.has(air) ? 'Not on your Runware account' : undefined,
  })
}

/** The Runware ids of 3D models that the 3D app found missing on the person’s account. */
export function missingFrom3d(): ReadonlySet<string> {
  const missing = threedMemory()?.get<unknown>('missing', [])
  return new Set(Array.isArray(missing) ? missing : [])
}

/** What the 3D app keeps, also while it isn’t loaded; undefined when there is nothing to read. */
export function threedMemory(): { get<T>(key: string, fallback: T): T } | undefined {
  const { store } = models().e
  const declared = store.declared().find(({ id }) => id === 'threed')
  if (declared) return store.open(declared).state
  return store.memory
    ? undefined
    : keyed(diskFiles(join(store.paths.extensions, 'threed')), 'state.json')
}
