import { present } from '#packages/contracts'
import type { AppSignals } from '#packages/engine'
import type { Chats } from './chats/chats.ts'

/** Chat’s share of the rail’s marks. */
export function signals(chats: Chats): AppSignals {
  return present({
    amber: chats.waitingIn().size > 0 ? ['chat'] : undefined,
    rose: chats.failed().length > 0 ? ['chat'] : undefined,
    busy: chats.busyIn().size,
  })
}
