import type { RunHandle } from '#packages/contracts'
import { code } from '../bound.ts'
import { running } from '../sessions/live.ts'
import { isActive, recOf } from '../sessions/rows.ts'
import { stopSession } from '../sessions/stop-session.ts'
import type { CodeSession } from '../types.ts'

/** Waits until a session is over. A Stop on the run that waits stops it. */
export async function sessionEnd(
  id: string,
  run: Pick<RunHandle, 'stopped'>,
): Promise<CodeSession> {
  let told = Promise.withResolvers<void>()
  const unsubscribe = code().e.events.subscribe(() => {
    told.resolve()
    told = Promise.withResolvers()
  })
  try {
    for (;;) {
      // Taken before the look, which then misses no change.
      const { promise: change } = told
      const session = recOf(id)
      // A turn that winds down may begin the next one, with words that came late.
      const isWindingDown = [...running().values()].includes(id)
      if (!isActive(session) && !isWindingDown) return session
      if (run.stopped()) await stopSession(session)
      await change
    }
  } finally {
    unsubscribe()
  }
}
