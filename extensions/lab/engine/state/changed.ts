import { present } from '#packages/contracts'
import { lab } from './lab.ts'

/** What of the Lab changed: what the window reads again. */
export type Changed =
  | 'automation'
  | 'experiments'
  | 'runs'
  | 'thread'
  | 'shelf'
  | 'shelves'
  | 'play'
  | 'schema'
  | 'env'
  | 'editor'

/**
 * Tells the window. Name the experiment, session or tool where it is one; `quiet` draws it anew
 * without a mark.
 */
export function changed(what: Changed, id?: string, quiet?: true) {
  const { e, closed } = lab()
  if (!closed.aborted) e.events.emit(present({ kind: 'app', app: 'lab', what, id, quiet }))
}
