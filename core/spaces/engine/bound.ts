import { perEngine, retryAfterOf } from '#packages/engine'
import { sourcesCore, spaceFiles } from '#packages/spaces'
import { storage } from '../storage/index.ts'

/**
 * What Spaces has of the engine in hand. It imports none of the app’s own work, so every module may
 * read it. A module that keeps something as long as the engine lives keeps it in a `perEngine` of
 * its own.
 */
export const spaces = perEngine((e) => {
  const handle = e.store.open(storage)
  const closing = new AbortController()
  e.onClose(() => closing.abort())
  const { store, events, dispatch, things, after } = e
  return {
    e,
    /** Aborted when the engine closes: from then on nothing can be written. */
    closed: closing.signal,
    files: spaceFiles(handle),
    core: sourcesCore({
      store,
      events,
      dispatch,
      things,
      after,
      retryAfterOf,
      spaces: e.spaces,
    }),
    /** By key: what outlasts a restart and is no record. */
    state: handle.state,
    memory: handle.memory,
  }
})

/** Tells the window that a space changed, or with no id that one went. */
export function changed(id?: string) {
  spaces().e.events.emit({ kind: 'app', app: 'spaces', what: 'space', ...(id && { id }) })
}
