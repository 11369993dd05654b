import { notBuilt } from '../not-built.ts'
import type { AskingCall } from '../types/asks.ts'
import type { LiveTurn } from '../types/thread.ts'

/** Has work beside a turn’s calls, such as the hand, ask as part of the turn’s run, on this computer. */
export function turnCaller(turn: LiveTurn): AskingCall {
  return notBuilt('questions of a turn', turn)
}
