import { runnerFor, steering, type TurnResult } from '#packages/agent'
import { type Problem, present, problemOf } from '#packages/contracts'
import type { Worker } from '#packages/models'
import { inMakerTurn } from '#packages/programs'
import type { SpaceAutomation } from '#packages/spaces'
import { RULES } from '../../agent/directives.ts'
import { agent } from '../../agent/index.ts'
import { gate } from '../automations/gate.ts'
import { liveRecord, recordOf } from '../automations/records.ts'
import { spaceName } from '../automations/source-title.ts'
import { spaces } from '../bound.ts'
import { type AgentTurn, agentTurns, type TurnWords } from './at-work.ts'
import { endTurn } from './end-turn.ts'
import { stateOf } from './state-of.ts'
import { workOf } from './work-of.ts'

export interface TurnAsked {
  task: string
  run: string
  worker: Worker
  words: TurnWords
}

/** How a turn went: its answer, or why there is none. */
export interface TurnOutcome {
  answer?: TurnResult
  problem?: Problem
  saved: boolean
}

/** One turn of the agent on an automation, to the end of its task and run. */
export async function takeTurn(record: SpaceAutomation, asked: TurnAsked): Promise<void> {
  const { id, session = '' } = record
  const { task, run } = asked
  const { promise: ended, resolve: leave } = Promise.withResolvers<void>()
  const turns = agentTurns()
  const before = turns.get(id)
  const turn: AgentTurn = { task, run, session, steering: steering(), ended }
  turns.set(id, turn)

  const outcome: TurnOutcome = { saved: false }
  try {
    // One that no longer listens may still be leaving.
    await before?.ended
    outcome.answer = await work(record, asked, turn, () => {
      outcome.saved = true
    })
  } catch (error) {
    outcome.problem = problemOf(error)
  } finally {
    if (turns.get(id) === turn) turns.delete(id)
    leave()
  }
  spaces().closed.throwIfAborted()
  endTurn(record, asked, outcome)
}

/** The agent’s part. Whatever happens, its changes count as its own, and its papers go. */
async function work(
  record: SpaceAutomation,
  { task, run, worker, words }: TurnAsked,
  { steering, session }: AgentTurn,
  saved: () => void,
): Promise<TurnResult> {
  const { e, files, memory, closed } = spaces()
  const { id, space } = record
  // What changed before the turn isn’t the agent’s.
  const { rec } = gate().look(liveRecord(id))
  const folder = memory ? undefined : files.automations.home(rec)
  const papers = {
    folder,
    rules: RULES,
    reference: e.workflow.reference(),
    look() {
      if (closed.aborted) return
      const current = recordOf(id)
      if (current && !current.trashed) gate().look(current, 'agent')
    },
  }
  return inMakerTurn(id, papers, () => {
    const state = stateOf(rec)
    return e.agents.turn(
      { ...agent, allow: [...agent.allow, ...state.actions] },
      present({
        ...words,
        run,
        session,
        state: { ...state, work: workOf(rec, { task, saved }) },
        runner: runnerFor(worker),
        folders: folder ? [folder.root] : [],
        spaces: true,
        space: { id: space, name: spaceName(space) },
        steering,
      }),
    )
  })
}
