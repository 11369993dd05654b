import { notBuilt } from '../not-built.ts'
import type { TurnAsk, TurnDone, TurnGround } from '../types/turns.ts'

/**
 * One turn of an experiment or a side chat, from the choice of who thinks to its end mark. Throws 409
 * while another works there, 402 when the month has no room, and what the turn failed with.
 */
export async function takeTurn<State>(
  key: string,
  ask: TurnAsk,
  ground: TurnGround<State>,
): Promise<TurnDone> {
  return notBuilt('turns', key, ask, ground)
}
