import { inbox } from '../bound.ts'
import { connectorOf } from '../shared.ts'
import type { InboxItem } from '../types.ts'

/** Hands an item’s sender, and who is behind it, to the people registry. */
export function seenPerson({ service, account, bot, from, people = [] }: InboxItem) {
  if (bot) return
  const connector = connectorOf(service)
  for (const { id, ...person } of [from, ...people]) {
    if (id) inbox().e.people.seen({ service, connector, account, id, ...person })
  }
}
