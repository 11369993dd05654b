import { perEngine } from '#packages/engine'

/**
 * What Extensions has of the engine in hand. It imports none of the app’s own work, so every module
 * may read it. A module that keeps something as long as the engine lives keeps it in a `perEngine`
 * of its own.
 */
export const apps = perEngine((e) => ({ e, kept: e.store.settings }))

/** Tells the window that one of the person’s own changed, or its thread; "*" stands for all. */
export function changed(what: 'mine' | 'thread', id: string) {
  apps().e.events.emit({ kind: 'app', app: 'apps', what, id })
}
