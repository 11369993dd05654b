import { env } from 'node:process'
import { feedLink } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { changed, settings } from '../bound.ts'
import type { UpdateRow } from '../types.ts'
import { updater } from './updater.ts'

const DAY = 86_400_000

const updates = perEngine((e) =>
  updater({
    feed: feedLink({ env, platform: process.platform, arch: process.arch }),
    // The desktop shell tells its own as it starts the engine.
    version: env.TESSARY_VERSION || 'in development',
    fetch: e.fetch,
    now: e.store.now,
    log: e.log,
    changed: () => changed('updates'),
  }),
)

/** The Version row as it stands. */
export function updateRow(): UpdateRow {
  return updates().row()
}

/** Reads the feed now. */
export function lookForUpdate(): Promise<UpdateRow> {
  return updates().look()
}

/** A read now and one each day, unless the engine is in memory or under a flow. */
export function startUpdates(): void {
  const { e } = settings()
  if (e.store.memory || e.flow) return
  e.after(0, 'settings: looking for an update', lookForUpdate)
  e.every(DAY, 'settings: looking for an update', lookForUpdate)
}
