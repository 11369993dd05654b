import { type Problem, present, problemOf } from '#packages/contracts'
import { glyphProblem, isEnding } from '#packages/engine'
import type { Worker } from '#packages/models'
import { apps, changed } from '../bound.ts'
import { mineOf } from '../mine/mine.ts'
import { NOT_BEGUN } from '../texts.ts'
import type { TurnNote } from '../types/making.ts'
import { takeIn } from './follow-reads.ts'
import { type LiveTurn, liveTurns } from './live-turns.ts'
import { changedThread, keepFailure } from './milestones.ts'
import { changeRecord, recordIn } from './record.ts'
import { type AgentEnd, runAgent } from './run-agent.ts'
import { whoWords } from './worker.ts'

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
  let end: AgentEnd = { ended: 'failed' }
  try {
    const { who } = await takeIn(turn)
    end = await runAgent(turn, words, by)
    turn.writing = undefined
    // Until an engine has ended there is no time for more than the note.
    if (!isEnding(e) && !by.signal.aborted) {
      await readAgain(turn)
      tellFaults(turn, who?.logo)
      await nameIt(turn)
    }
  } catch (error) {
    end = { ended: 'failed', problem: problemOf(error) }
  } finally {
    if (!by.signal.aborted) endTurn(turn, by.worker, end)
  }
}

/** Reads what was saved last; each read adds to the thread. */
async function readAgain(turn: LiveTurn) {
  const row = mineOf().at(turn.folder)
  if (row) await mineOf().catchUp(row.id)
  await turn.reads(async () => {})
}

function tellFaults(turn: LiveTurn, logoBefore = '') {
  const row = mineOf().at(turn.folder)
  if (!row) return
  const { name, reads, broken, left } = mineOf().get(row.id)
  const extension = { kind: 'extension', name } as const
  if (broken && broken !== NOT_BEGUN) keepFailure(turn, extension, broken)
  for (const line of left) {
    const [, fn = line, why] = /^([^:\s]+)[:\s]*(.*)$/s.exec(line) ?? []
    keepFailure(turn, { kind: 'function', name: fn }, why)
  }

  const logo = recordIn(turn.folder).seen?.who?.logo
  const wrong = reads && logo && logo !== logoBefore && glyphProblem(logo)
  if (wrong) keepFailure(turn, { ...extension, part: 'logo' }, wrong)
}

/** Its id follows the name that it gave itself, and its code follows its id. */
async function nameIt(turn: LiveTurn) {
  const row = mineOf().at(turn.folder)
  if (!row) return
  try {
    await mineOf().named(row.id)
  } catch (error) {
    apps().e.log(`${row.id}: not named: ${problemOf(error).line}`)
  }
  await turn.reads(async () => {})
}

function endTurn(turn: LiveTurn, worker: Worker, { ended, problem }: AgentEnd) {
  const { e } = apps()
  const { folder, n, at, run } = turn
  // Nobody stopped it: the engine ends.
  const isCut = ended === 'stopped' && isEnding(e) && !e.runs.isStopped(run)
  try {
    const note: TurnNote = {
      n,
      at,
      took: Math.max(0, e.store.now() - at) / 1000,
      spent: e.runs.costOf(run) ?? 0,
      plan: worker.kind === 'helper',
      who: whoWords(worker),
      ended: isCut ? 'failed' : ended,
      line: problem?.line,
    }
    changeRecord(folder, ({ turns }) => void turns.push(present(note)))
  } catch (error) {
    e.log(`${turn.id}: what came of a turn wasn’t kept: ${problemOf(error).line}`)
  } finally {
    if (isCut) e.runs.interrupt(run)
    else endRun(run, ended, problem)
    liveTurns().delete(folder)
    changedThread(turn)
    changed('mine', mineOf().at(folder)?.id ?? turn.id)
  }
}

function endRun(id: string, ended: TurnNote['ended'], problem?: Problem) {
  const { runs } = apps().e
  const run = runs.get(id)
  if (!run || runs.isEnded(run)) return
  if (ended === 'reply') runs.end(id, 'worked')
  else if (ended === 'stopped') runs.end(id, 'stopped')
  else runs.end(id, 'failed', { error: problem ?? { line: 'It stopped before the end.' } })
}
