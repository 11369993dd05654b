import { present } from '#packages/contracts'
import type { BackfillSender } from '#packages/engine'
import { type KeptAccount, messagesOf } from './kept-account.ts'

/** Everybody whose messages are kept, as their newest one shows them; the latest come first. */
export async function sendersOf(account: KeptAccount): Promise<BackfillSender[]> {
  const senders = new Map<string, BackfillSender>()
  for await (const { bot, from } of messagesOf(account)) {
    const id = String(from.id ?? '')
    if (bot || !id || senders.has(id)) continue
    const { name, handle, pic, email } = from
    senders.set(id, present({ id, name: name || id, handle, pic, email }))
  }
  return [...senders.values()]
}
