import { problemOf } from '#packages/contracts'
import { code } from '../bound.ts'
import type { CodeSession } from '../types.ts'
import { takeUp } from './carry-on.ts'
import {
  driverOf,
  type LiveTurn,
  live,
  READ,
  running,
  STOPPED,
  staying,
  type TurnEnd,
} from './live.ts'
import { startRun } from './own-run.ts'
import { findSession, isActive, recOf } from './rows.ts'
import { finish } from './turn/finish.ts'
import { followHelper, runTurn } from './turn/run-turn.ts'

const AGAIN_MS = 5_000

/** Runs the next turn of a session: the work of the job “code.change”. */
export async function work({ session: id }: { session: string }): Promise<void> {
  const session = findSession(id)
  if (session?.state !== 'working' || live().has(id)) return
  await follow(turnOf(session), id, runTurn)
}

function turnOf({ id, helper, turns }: CodeSession): LiveTurn {
  const turn: LiveTurn = {
    mod: driverOf(helper),
    n: turns,
    folder: '',
    steps: new Map(),
    pending: new Set(),
    lookups: new Set(),
    woke: () => goOn(id, turn),
  }
  return turn
}

/** A command that ran on has ended, and the helper says so in a turn of its own. */
function goOn(id: string, { session: helper, folder, env }: LiveTurn) {
  const { e, sessions } = code()
  const session = findSession(id)
  // Words that were said just now begin a turn that hears it too.
  if (!session || isActive(session)) return
  staying().delete(id)
  sessions.batch(() => void takeUp(session, startRun(session, session.title)))
  const turn = { ...turnOf(recOf(id)), session: helper, folder, env, opening: READ }
  follow(turn, id, followHelper).catch((error) => {
    e.log(`code: following session ${id}, which went on by itself, failed`, error)
  })
}

/** Follows a turn to its end, however it ends. */
async function follow(turn: LiveTurn, id: string, run: typeof runTurn): Promise<void> {
  live().set(id, turn)
  running().set(turn, id)
  try {
    const end = await endOf(id, turn, run)
    turn.unpoll?.()
    // Stopping everything, as the engine does when it closes, took the turn off already.
    if (live().get(id) === turn) await finishOrAgain(id, turn, end)
  } finally {
    running().delete(turn)
  }
}

/**
 * A disk that is full for a moment would else leave the session at work until the next start, and
 * with it all that wait for its end.
 */
async function finishOrAgain(id: string, turn: LiveTurn, end: TurnEnd): Promise<void> {
  try {
    await finish(id, end)
  } catch (error) {
    const { e } = code()
    e.log(`code: the end of session ${id} couldn’t be written`, error)
    e.after(AGAIN_MS, `code: ending session ${id}`, () => {
      // It may have been stopped and carried on meanwhile.
      if (live().has(id) || findSession(id)?.turns !== turn.n) return
      live().set(id, turn)
      return finishOrAgain(id, turn, end)
    })
  }
}

/** Whatever fails in a turn is its end. */
async function endOf(id: string, turn: LiveTurn, run: typeof runTurn): Promise<TurnEnd> {
  try {
    return await run(id, turn)
  } catch (error) {
    if (turn.session) turn.mod.stop(turn.session, { now: true })
    if (live().get(id) !== turn) return STOPPED
    const { line, detail = line } = problemOf(error)
    const stack = error instanceof Error ? error.stack : undefined
    code().e.log(`code: session ${id} failed`, { line, detail, stack })
    return { ok: false, text: '', session: turn.session?.id, stopped: false, detail }
  }
}
