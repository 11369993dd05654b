import { badInput, type FunctionContext } from '#packages/contracts'
import { turnExperiment, turnOfCall } from '../asks/turn-of-call.ts'
import { cardOf } from '../automations/card-of.ts'
import { pileFor } from '../places/workspace.ts'
import { lab } from '../state/lab.ts'
import { turnOf } from '../state/live-turns.ts'
import type { AskingCall } from '../types/asks.ts'
import type { RunBy } from '../types/runs.ts'

type Call = Pick<AskingCall, 'caller'>

/** The experiment named, else that of the turn which makes the call. Throws 400 with the line, or 404. */
export function experimentOf(call: Call, experiment: string | undefined, line: string): string {
  const id = experiment ?? turnExperiment(call)
  if (id === undefined) throw badInput(line)
  pileFor(id)
  return id
}

/** Whether the experiment’s own turn makes the call: its thread shows only such steps. */
export function isOwnCall(call: Call, experiment: string): boolean {
  return turnExperiment(call) === experiment
}

/** Aborts when the call is stopped, or the Lab’s turn that makes it: what waits may outlast the call. */
export function signalOf(ctx: Pick<FunctionContext, 'caller' | 'run'>): AbortSignal {
  const own = lab().e.runs.signalOf(ctx.run.id)
  const turn = turnOfCall(ctx)
  return turn ? AbortSignal.any([own, turn.signal]) : own
}

/** Whom a run of an experiment is by, when a call starts it. */
export function runByOf({ caller }: Call, experiment: string): RunBy {
  const turn = turnOf(experiment)
  if (turn) return { who: turn.who, turn: String(turn.n) }
  return { who: caller.user ? 'you' : 'an agent' }
}

/** Which card of a tool is meant: an experiment’s, an automation’s own, or else the person’s. */
export function cardOfCall({ caller }: Call, experiment?: string): { experiment?: string } {
  const card = experiment ?? cardOf(caller)
  return card === undefined ? {} : { experiment: card }
}
