import { type Engine, perEngine } from '#packages/engine'
import { storage } from '../storage/index.ts'

/**
 * What Code has of the engine in hand. It imports none of Code’s own work, so every module may
 * read it. A module that keeps something as long as the engine lives keeps it in a `perEngine` of
 * its own.
 */
export const code = perEngine((e) => {
  const { data, files, ...handle } = e.store.open(storage)
  return {
    e,
    projects: data.code_projects,
    sessions: data.code_sessions,
    /** What outlasts a restart and is no row: picks, the last look at the helpers. */
    state: handle.state,
    cache: files.cache('code'),
  }
})

/** Tells the window that Code’s lists changed, or the session with this id. */
export function changed(session?: string, e: Engine = code().e) {
  e.events.emit({ kind: 'app', app: 'code', what: session ? 'session' : 'code', id: session })
}
