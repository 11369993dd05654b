import { notBuilt } from '../not-built.ts'
import type { TurnAsk, TurnDone } from '../types/turns.ts'

/** Has the Lab’s agent work on a message in an experiment, to its answer. */
export async function turnIn(experiment: string, ask: TurnAsk): Promise<TurnDone> {
  return notBuilt('an experiment’s turns', experiment, ask)
}

/** Stops the turn in an experiment, or beside a tab, with its runs; false when none works there. */
export function stopTurn(key: string): boolean {
  return notBuilt('stopping a turn', key)
}
