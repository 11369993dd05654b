import { runnerFor, steering, type TurnResult } from '#packages/agent'
import { present, problemOf } from '#packages/contracts'
import { inMakerTurn } from '#packages/programs'
import { RULES } from '../../../agent/automations/directives.ts'
import { maker } from '../../../agent/automations/maker.ts'
import { inbox } from '../../bound.ts'
import { gate } from '../records/gate.ts'
import { diskFolderOf, findRecord, folderOf, isThere } from '../records/records.ts'
import { browseReads } from './browse-reads.ts'
import { endWork } from './end-work.ts'
import { makerState } from './maker-state.ts'
import { workOf } from './work-of.ts'
import { type MakerTurn, makerTurns, type TurnAsked, type TurnOutcome } from './working.ts'

/** One turn of the maker on an automation, to the end of its task and run. */
export async function takeTurn(id: string, asked: TurnAsked): Promise<void> {
  const { closed } = inbox()
  const { task, run } = asked
  const { promise: ended, resolve: leave } = Promise.withResolvers<void>()
  const before = makerTurns().get(id)
  const turn: MakerTurn = { task, run, steering: steering(), ended }
  makerTurns().set(id, turn)

  const outcome: TurnOutcome = { saved: false }
  try {
    await before?.ended
    outcome.answer = await work(id, asked, turn, () => {
      outcome.saved = true
    })
  } catch (error) {
    outcome.problem = problemOf(error)
  } finally {
    if (makerTurns().get(id) === turn) makerTurns().delete(id)
    leave()
  }
  closed.throwIfAborted()
  endWork(id, asked, outcome)
}

/** The agent’s part. Whatever happens, its changes count as its own, and its papers go. */
async function work(
  id: string,
  { task, run, worker, words }: TurnAsked,
  { steering }: MakerTurn,
  saved: () => void,
): Promise<TurnResult> {
  const { e, closed } = inbox()
  const { rec: automation } = gate().look(findRecord(id))
  const folder = diskFolderOf(automation)
  const papers = {
    folder: folder === undefined ? undefined : folderOf(automation),
    rules: RULES,
    reference: e.workflow.reference(),
    look() {
      if (!closed.aborted && isThere(id)) gate().look(findRecord(id), 'agent')
    },
  }
  return inMakerTurn(id, papers, () =>
    e.agents.turn(
      { ...maker, allow: browseReads() },
      present({
        ...words,
        run,
        session: automation.session ?? '',
        state: { ...makerState(automation), work: workOf(id, { task, saved }) },
        runner: runnerFor(worker),
        folders: folder ? [folder] : [],
        steering,
      }),
    ),
  )
}
