import { setImmediate as nextTurn } from 'node:timers/promises'
import { inbox } from '../bound.ts'
import { ACCOUNT, AT, NEWEST_FIRST } from '../items/order.ts'
import { serviceName } from '../shared.ts'
import type { InboxItem } from '../types.ts'

/** One account of a service, or a service without any, by the messages that are kept of it. */
export interface KeptAccount {
  service: string
  account?: string
  /** The only one that its service lists: what was kept without an account is also its own. */
  sole: boolean
  /** Whether it is still connected, asked before and after every question to the service. */
  going(): boolean
}

type Called = Pick<KeptAccount, 'service' | 'account'>

/** What is noted of the account goes under this key. */
export function accountKey({ service, account = '' }: Called): string {
  return `${service}:${account}`
}

/** As log lines call it. */
export function accountName({ service, account }: Called): string {
  return account ?? serviceName(service)
}

/** How many messages are read at once: years of them hold up nobody. */
const PAGE = 1_000

/** Its messages, the newest first. They may have changed meanwhile: who writes one reads it again. */
export async function* messagesOf({
  service,
  account = '',
  sole,
}: KeptAccount): AsyncGenerator<InboxItem> {
  const { items, closed } = inbox()
  let last = { at: Number.MAX_SAFE_INTEGER, id: '' }
  for (;;) {
    const page = items.find(
      `service = ? and ${ACCOUNT} in (?, ?) and id like 'm-%'
       and ${AT} <= ? and (${AT} < ? or id < ?)`,
      [service, account, sole ? '' : account, last.at, last.at, last.id],
      NEWEST_FIRST,
      PAGE,
    )
    yield* page
    const oldest = page.at(-1)
    if (!oldest || page.length < PAGE) return
    last = oldest
    await nextTurn()
    closed.throwIfAborted()
  }
}
