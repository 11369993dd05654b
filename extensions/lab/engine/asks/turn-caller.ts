import type { AskingCall } from '../types/asks.ts'
import { type AskingTurn, askInTurn } from './ask-in-turn.ts'

/** Has work beside a turn’s calls, such as the hand, ask as part of the turn’s run, on this computer. */
export function turnCaller(turn: AskingTurn): AskingCall {
  return {
    caller: { origin: 'app', app: 'lab', agent: 'lab', run: turn.run },
    ask: (draft) => askInTurn(turn, { ...draft, onDevice: true }),
  }
}
