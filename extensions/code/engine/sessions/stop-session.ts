import { setImmediate as nextTurnOfLoop } from 'node:timers/promises'
import { code } from '../bound.ts'
import type { CodeSession } from '../types.ts'
import { live, running, STOPPED, staying } from './live.ts'
import { endResting } from './resting.ts'
import { findSession, isActive, put } from './rows.ts'
import { syncTask } from './task.ts'
import { finish } from './turn/finish.ts'
import { waitFor } from './wait-for.ts'

/** Lets the step that runs finish, unless `now`. After its turn it ends what still runs for it. */
export async function stopSession(
  { id }: Pick<CodeSession, 'id'>,
  { now: atOnce = false }: { now?: boolean } = {},
): Promise<void> {
  const { asks, jobs } = code().e
  const session = findSession(id)
  if (!session || (session.stopping && !atOnce)) return
  if (!isActive(session)) return endResting(id)
  const turn = live().get(id)
  if (!turn) {
    if (session.job) jobs.cancel(session.job)
    await endResting(id)
    return finish(id, STOPPED)
  }

  if (!session.stopping) syncTask(put({ ...session, stopping: true }))
  const waiting = [...turn.pending].filter((ask) => asks.get(ask)?.state === 'waiting')
  for (const ask of waiting) asks.answer(ask, 'no')
  // The helper hears its no before it is told to stop.
  if (waiting.length > 0) await nextTurnOfLoop()
  turn.abort?.abort()
  if (turn.session) turn.mod.stop(turn.session, { now: atOnce })
}

/** Every turn, at once. Their sessions stay as they are, for the next start to end. */
export function stopAll(): void {
  const turns = [...live().values(), ...staying().values()]
  live().clear()
  staying().clear()
  for (const { mod, session, abort, unpoll } of turns) {
    unpoll?.()
    abort?.abort()
    if (session) mod.stop(session, { now: true })
  }
}

/** Once none of these sessions is active or has a turn in progress; all of them when none is named. */
export async function settled(ms = 20_000, sessions?: readonly string[]): Promise<void> {
  const isOver = () => {
    if ([...running().values()].some((id) => sessions?.includes(id) ?? true)) return false
    if (!sessions) return code().sessions.count("state in ('working', 'waiting')") === 0
    return !sessions.some((id) => isActive(findSession(id) ?? { state: 'done' }))
  }
  await waitFor(isOver, ms, 'sessions still working')
}
