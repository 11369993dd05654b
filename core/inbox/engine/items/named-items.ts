import { type Caller, missing } from '#packages/contracts'
import { inbox } from '../bound.ts'
import { plainId } from '../shared.ts'
import type { InboxItem } from '../types.ts'
import { itemFrom, type NamedItem } from './item-from.ts'

/** What a call says when it names nothing here. */
const NOTHING = 'That message isn’t in Inbox.'

/**
 * The kept items of these ids, each once; nobody changes how the person’s own messages stand.
 * Throws 404 when none is left.
 */
export function namedItems(ids: string | string[], nothing = NOTHING): InboxItem[] {
  const items = [...new Set([ids].flat().map(plainId))].flatMap((id) => {
    const item = inbox().items.get(id)
    return item && !item.mine ? item : []
  })
  if (items.length === 0) throw missing(nothing)
  return items
}

/** The one message that a call or a program names. Throws 404 for none, and for the person’s own. */
export function theMessage(item: NamedItem, caller: Caller): InboxItem {
  const message = itemFrom(item, caller)
  if (!message || message.mine) throw missing(NOTHING)
  return message
}
