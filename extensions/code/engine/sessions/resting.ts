import { type LiveTurn, staying } from './live.ts'
import { findSession, put } from './rows.ts'

/** Whether the turn’s helper stays after it, for what it runs in the background. */
export function rests({ session }: Pick<LiveTurn, 'session'>): boolean {
  return session?.pid !== undefined && !session.running
}

/** Notes on the session what runs on, and whose process that is. */
export function runsOn(id: string, turn: LiveTurn, commands: readonly string[]): void {
  if (rests(turn)) staying().set(id, turn)
  else staying().delete(id)
  const session = findSession(id)
  if (!session) return
  const background = commands.length > 0 ? [...commands] : undefined
  put({ ...session, background, pid: turn.session?.pid })
}

/** Ends what a session’s helper left running, and the helper. */
export async function endResting(id: string): Promise<void> {
  const turn = staying().get(id)
  if (!turn?.session) return
  turn.mod.stop(turn.session, { now: true })
  await turn.mod.idle(turn.session)
  runsOn(id, turn, [])
}
