import type { Caller } from '#packages/contracts'
import { goingRuns } from '#packages/programs'
import { inbox } from '../../bound.ts'
import { byId, type NamedItem } from '../../items/item-from.ts'
import { AT } from '../../items/order.ts'
import type { InboxItem } from '../../types.ts'

/** The kept message that a call names; a program’s may be the one that its run acts on. */
export function itemOfCall(item: NamedItem, { run = '' }: Pick<Caller, 'run'>) {
  const match = byId(item)
  if (match || typeof item === 'string') return match
  const link = typeof item.link === 'string' ? item.link : undefined
  const acted = byId(goingRuns().get(run)?.item ?? '')
  if (acted && (link === undefined || link === acted.link)) return acted
  return link ? newestWithLink(link) : undefined
}

function newestWithLink(link: string): InboxItem | undefined {
  const [newest] = inbox().items.find(
    "json_extract(json, '$.link') = ?",
    [link],
    `${AT} desc, id desc`,
    1,
  )
  return newest
}
