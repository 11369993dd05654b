import { mark, sessionOf } from '../places/sessions.ts'
import { lab } from '../state/lab.ts'
import { turnOf } from '../state/live-turns.ts'
import { THREAD } from '../types/thread.ts'

const LOST = 'The Tessary started again: Python here has lost its names.'

/**
 * Tells once a start, before anything else comes, that the names are gone which the agent gave in the
 * experiment’s Python.
 */
export function pythonSeam(experiment: string) {
  const { e, started } = lab()
  const session = sessionOf(experiment)
  const last = e.sessions.get(session)?.last ?? started
  if (last >= started || turnOf(experiment)) return
  const entries = e.sessions.growing(session)
  const hasMessage = entries.some(({ kind }) => kind === 'user' || kind === 'wake')
  const hasTyped = entries.some(
    (entry) =>
      entry.kind === 'system' &&
      entry.call?.name === THREAD.typed &&
      entry.call.args.tool === 'python',
  )
  if (hasMessage && hasTyped) mark(experiment, 'lab.started', LOST, { at: started })
}
