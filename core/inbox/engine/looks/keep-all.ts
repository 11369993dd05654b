import { inbox } from '../bound.ts'
import { type Identity, rowOf } from '../items/row-of.ts'
import { seenPerson } from '../people/seen-person.ts'
import { keeps, notePlace } from '../places/places.ts'
import { idOf } from '../shared.ts'
import type { InboxItem, InboxSource, LookFailure, LookRow, ReaderItem } from '../types.ts'

/** One look at everything. */
export interface Look {
  source: InboxSource
  me: Identity
  /** Every item that it kept, the person’s own among them. */
  kept: InboxItem[]
  failed: LookFailure[]
  upToDate: number
}

/** One account of a service, or a service without any. */
export interface LookedAt {
  service: string
  account?: string
  /** The only one that its service lists: what was kept without an account is also its own. */
  sole: boolean
  /** How far it has been read. */
  row?: LookRow
  /** Its service listed no accounts before, so some of its messages are kept without one. */
  listedLate: boolean
}

/** Keeps the messages that aren’t kept yet, all at once or none. */
export function keepAll(
  look: Look,
  { service, account, listedLate }: Pick<LookedAt, 'service' | 'account' | 'listedLate'>,
  messages: ReaderItem[],
) {
  const { e, items } = inbox()
  const seen = e.store.now()
  const kept: InboxItem[] = []
  const isKept = (id: string) => items.get(id) !== null
  items.batch(() => {
    for (const message of messages) {
      const own = account ?? message.account
      if (isKept(idOf(service, message.id, own))) continue
      if (listedLate && isKept(idOf(service, message.id))) continue
      const item = rowOf({ ...message, service, account: own }, seen, look.me)
      if (keeps(item)) kept.push(items.put(item))
    }
  })
  for (const item of kept) {
    notePlace(item)
    seenPerson(item)
  }
  look.kept.push(...kept)
}

/**
 * From when on the next look reads. A message that is dated ahead must not hide those that come
 * before its time, so this never passes the time at which the read began.
 */
export function readUntil(since: number, messages: ReaderItem[], began: number) {
  return Math.min(
    began,
    messages.reduce((latest, { at }) => Math.max(latest, at), since),
  )
}
