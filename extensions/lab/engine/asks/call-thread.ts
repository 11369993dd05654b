import { notBuilt } from '../not-built.ts'
import type { AskingCall, CallThread } from '../types/asks.ts'

/** How long a yes to this call holds; undefined for a call without a run and chat, which asks again. */
export function callThread({ caller }: Pick<AskingCall, 'caller'>): CallThread | undefined {
  return notBuilt('the thread of a call', caller)
}
