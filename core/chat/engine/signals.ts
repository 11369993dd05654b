import type { AppSignals } from '#packages/engine'
import type { Chats } from './chats/chats.ts'

/** Chat’s share of the rail’s marks. */
export function signals(chats: Chats): AppSignals {
  return {
    ...(chats.waitingIn().size > 0 ? { amber: ['chat'] } : {}),
    ...(chats.failed().length > 0 ? { rose: ['chat'] } : {}),
    busy: chats.busyIn().size,
  }
}
