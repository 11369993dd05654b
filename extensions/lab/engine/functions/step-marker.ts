import { mark } from '../places/sessions.ts'
import { lab } from '../state/lab.ts'
import { turnOf } from '../state/live-turns.ts'
import type { ThreadArgs, ThreadKind } from '../types/thread.ts'

/**
 * Writes steps into an experiment’s chat, where the turn of now stands: a call in the background may
 * outlast it.
 */
export function stepMarker(experiment: string) {
  const { closed } = lab()
  const exchange = turnOf(experiment)?.n
  return <Kind extends ThreadKind>(kind: Kind, text: string, args: ThreadArgs[Kind]) => {
    if (!closed.aborted) mark(experiment, kind, text, args, exchange)
  }
}
