import { isSideKey } from '../places/sessions.ts'
import { lab } from '../state/lab.ts'
import { liveTurns } from '../state/live-turns.ts'
import type { AskingCall } from '../types/asks.ts'
import type { LiveTurn } from '../types/thread.ts'

/** The Lab’s turn that makes the call, itself or through other functions. */
export function turnOfCall({ caller }: Pick<AskingCall, 'caller'>): LiveTurn | undefined {
  if (caller.run === undefined) return undefined
  const turns = new Map(liveTurns().map((turn) => [turn.run, turn]))
  return lab().e.runs.findUp(caller.run, (run) => turns.get(run))
}

/** The experiment whose turn makes the call. */
export function turnExperiment(call: Pick<AskingCall, 'caller'>): string | undefined {
  const key = turnOfCall(call)?.experiment
  return key === undefined || isSideKey(key) ? undefined : key
}

/** The tab beside which the calling agent works. */
export function sideOfCaller(call: Pick<AskingCall, 'caller'>): string | undefined {
  const key = turnOfCall(call)?.experiment
  return key !== undefined && isSideKey(key) ? key : undefined
}
