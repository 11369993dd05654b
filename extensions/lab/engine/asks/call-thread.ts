import { isSideKey } from '../places/sessions.ts'
import { lab } from '../state/lab.ts'
import type { AskingCall, CallThread } from '../types/asks.ts'
import { turnOfCall } from './turn-of-call.ts'

/** How long a yes to this call holds; undefined for a call without a run and chat, which asks again. */
export function callThread({ caller }: Pick<AskingCall, 'caller'>): CallThread | undefined {
  const key = turnOfCall({ caller })?.experiment
  if (key !== undefined) {
    const words = isSideKey(key) ? 'in this chat with the agent' : 'in this experiment'
    return { key: `lab:${key}`, words }
  }

  const { runs } = lab().e
  let { chat, run: top } = caller
  if (top !== undefined) {
    runs.findUp(top, (run) => {
      top = run
      chat ??= runs.get(run)?.chat
      return undefined
    })
  }
  if (chat !== undefined) return { key: `chat:${chat}`, words: 'in this chat' }
  return top === undefined ? undefined : { key: `run:${top}`, words: 'until this work is done' }
}
