import { present, problemOf } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { inbox } from '../bound.ts'
import { keptItem } from '../items/kept-item.ts'
import { EVERY_MS, serviceName } from '../shared.ts'
import { source } from '../sources/source.ts'
import type { InboxItem, KeptRead } from '../types.ts'

/*
 * What an item’s own service says of it now. It is asked once for all who look at the item, and its
 * answer counts until the next look.
 */

export interface OriginRead {
  read: unknown
  readAt?: number
  /** Why it couldn’t be read. */
  said?: string
}

/** By item, what its service is being asked for. */
const underWay = perEngine(() => new Map<string, Promise<OriginRead>>())

/** Asks the service, or waits with whoever has. A failure is an answer too. */
export function readNow(item: InboxItem, story: InboxItem[]): Promise<OriginRead> {
  const reads = underWay()
  const shared = reads.get(item.id)
  if (shared) return shared

  const own: Promise<OriginRead> = askOrigin(item, story).then((answer) => {
    // A press in between made it out of date.
    if (reads.get(item.id) === own) {
      reads.delete(item.id)
      keepRead(item.id, answer)
    }
    return answer
  })
  reads.set(item.id, own)
  return own
}

/** What the service said, while that is young. */
export function keptRead(id: string, now: number): KeptRead | undefined {
  const view = inbox().views.get(id)
  return view && now - view.readAt < EVERY_MS ? view : undefined
}

/** After a change in the service: the next view asks again. */
export function forgetRead(id: string) {
  underWay().delete(id)
  inbox().views.del(id)
}

async function askOrigin(item: InboxItem, story: InboxItem[]): Promise<OriginRead> {
  const { closed, e } = inbox()
  const { service, account } = item
  try {
    const read = await source().detail?.(service, account, keptItem(item), story.map(keptItem))
    return present({ read: read ?? null, readAt: read ? e.store.now() : undefined })
  } catch (error) {
    closed.throwIfAborted()
    const { line } = problemOf(error)
    e.log(`inbox: an item’s view on ${service} wasn’t read`, line)
    const notice = `${serviceName(service)} didn’t answer, so this shows what Inbox kept: ${line}`
    return { read: null, said: notice }
  }
}

function keepRead(id: string, { read, readAt }: OriginRead) {
  const { closed, items, views } = inbox()
  if (closed.aborted) return
  views.run(
    "delete from @t where json_extract(json, '$.readAt') <= ?",
    inbox().e.store.now() - EVERY_MS,
  )
  if (readAt !== undefined && items.get(id)) views.put({ id, readAt, read })
}
