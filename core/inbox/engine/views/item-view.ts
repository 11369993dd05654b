import { present as compact } from '#packages/contracts'
import { inbox } from '../bound.ts'
import { carriedWords } from '../carried/carried.ts'
import { inFeed } from '../items/states.ts'
import { TAKES_NO_REPLY, thingId } from '../shared.ts'
import { messagesBefore } from '../stories/story.ts'
import type { InboxItem, ItemView, ThreadLine } from '../types.ts'
import { picOf, present } from './present.ts'

/** How much of the conversation before an item is shown. */
const BEFORE = 12

/** Undefined for an item that isn’t kept, or the person’s own. Reads only. */
export function itemView(id: string): ItemView | undefined {
  const { e, items } = inbox()
  const item = items.get(id)
  if (!item || item.mine) return undefined

  const now = e.store.now()
  const { sent, unsent, error, sure, fold, foryou } = item
  const view = present(item, now)
  const thing = e.things.get(thingId(id))
  return compact<ItemView>({
    item: view,
    state: view.state,
    thread: messagesBefore(item, BEFORE).map(threadLine),
    reasons: inFeed(item) ? item.reasons : [],
    sure,
    sent: sent && compact({ text: sent.text, at: sent.at, to: sent.to, done: sent.done }),
    unsent,
    answersIn: answersIn(item),
    until: view.state === 'snoozed' ? item.until : undefined,
    error,
    thing: thing && e.things.ref(thing),
    folded: fold && { label: fold.label, section: fold.section ?? null },
    foryou: foryou && compact({ by: foryou.by, why: foryou.why }),
  })
}

/** A mail, and a chat between two, go by the sender’s name. */
function answersIn({ raised, service, from, place }: InboxItem): string | undefined {
  const isAlone = from.email !== undefined || place === 'dm' || place === from.name
  return raised || isAlone || TAKES_NO_REPLY.has(service) ? undefined : place || undefined
}

/** Only those not opened yet, in one go. */
export function markOpened(opened: InboxItem[]) {
  const { e, items } = inbox()
  const now = e.store.now()
  items.batch(() => {
    for (const item of opened) if (item.opened === undefined) items.put({ ...item, opened: now })
  })
}

function threadLine(item: InboxItem): ThreadLine {
  return compact<ThreadLine>({
    who: item.mine ? 'You' : item.from.name,
    you: item.mine,
    at: item.at,
    text: item.text.trim() ? item.text : carriedWords(item),
    subject: item.subject,
    pic: picOf(item),
  })
}
