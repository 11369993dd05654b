import { notBuilt } from '../not-built.ts'
import type { TurnAsk, TurnDone } from '../types/turns.ts'

/** Has the agent beside a tab work on a message, to its answer. */
export async function toolTurn(address: string, ask: TurnAsk): Promise<TurnDone> {
  return notBuilt('a side chat’s turns', address, ask)
}
