import { refuseSteering } from '#packages/agent'
import { type Problem, present, problemOf } from '#packages/contracts'
import { isEnding } from '#packages/engine'
import type { Worker } from '#packages/models'
import { apps, changed } from '../bound.ts'
import type { TurnNote } from '../types/making.ts'
import { takeIn } from './follow-reads.ts'
import { keepWords } from './keep-words.ts'
import { idNow, type LiveTurn, liveTurns } from './live-turns.ts'
import { changedThread } from './milestones.ts'
import { changeRecord } from './record.ts'
import { runAgent } from './run-agent.ts'
import { takeResult } from './take-result.ts'
import { whoWords } from './worker.ts'

interface TurnEnd extends Pick<TurnNote, 'ended'> {
  /** Why it failed. */
  problem?: Problem
}

/**
 * Does a turn that has begun: the agent works, then its extension is read again, told about and
 * named. Only then may another turn begin in its folder, so that no two change the same files.
 */
export async function workTurn(
  turn: LiveTurn,
  words: string,
  by: { worker: Worker; signal: AbortSignal },
) {
  const { e } = apps()
  const { worker, signal } = by
  let logoBefore: string | undefined
  let end: TurnEnd
  try {
    const { who } = await takeIn(turn)
    logoBefore = who?.logo
    end = { ended: await runAgent(turn, words, by) }
  } catch (error) {
    end = failedEnd(turn, words, problemOf(error))
  }

  turn.writing = undefined
  // Until an engine has ended there is no time for more than the note.
  if (!signal.aborted && !isEnding(e)) await takeResult(turn, logoBefore)
  if (!signal.aborted) endTurn(turn, worker, end)
}

function failedEnd(turn: LiveTurn, words: string, problem: Problem): TurnEnd {
  const { e } = apps()
  refuseSteering(turn.steering)
  try {
    keepWords(turn, words, problem)
  } catch (error) {
    e.log(`${turn.id}: what was said wasn’t kept: ${problemOf(error).line}`)
  }
  return e.runs.isStopped(turn.run) ? { ended: 'stopped' } : { ended: 'failed', problem }
}

function endTurn(turn: LiveTurn, worker: Worker, { ended, problem }: TurnEnd) {
  const { e } = apps()
  const { folder, n, at, run } = turn
  // Nobody stopped it: the engine ends.
  const isCut = ended === 'stopped' && isEnding(e) && !e.runs.isStopped(run)
  const note: TurnNote = present({
    n,
    at,
    took: Math.max(0, e.store.now() - at) / 1000,
    spent: e.runs.costOf(run) ?? 0,
    plan: worker.kind === 'helper',
    who: whoWords(worker),
    ended: isCut ? 'failed' : ended,
    line: problem?.line,
  })
  try {
    changeRecord(folder, ({ turns }) => void turns.push(note))
  } finally {
    if (isCut) e.runs.interrupt(run)
    else endRun(run, ended, problem)
    liveTurns().delete(folder)
    changedThread(turn)
    changed('mine', idNow(turn))
  }
}

function endRun(id: string, ended: TurnNote['ended'], problem?: Problem) {
  const { runs } = apps().e
  const run = runs.get(id)
  if (!run || runs.isEnded(run)) return
  if (ended === 'failed') runs.end(id, 'failed', { error: problem })
  else runs.end(id, ended === 'reply' ? 'worked' : 'stopped')
}
