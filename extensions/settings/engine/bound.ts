import { perEngine } from '#packages/engine'
import { storage } from '../storage/index.ts'
import type { Page } from './types.ts'

/**
 * What Settings has of the engine in hand. It imports none of Settings’ own work, so every module
 * may read it. A module that keeps something as long as the engine lives keeps it in a `perEngine`
 * of its own.
 */
export const settings = perEngine((e) => {
  const { files, state } = e.store.open(storage)
  return { e, files, state, kept: e.store.settings }
})

/** Tells the window that a page of Settings has changed. */
export function changed(page: Page) {
  settings().e.events.emit({ kind: 'app', app: 'settings', what: page })
}
