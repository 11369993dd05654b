import { present as compact } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import { changed, inbox } from '../bound.ts'
import { oneLine } from '../items/one-line.ts'
import { FOR_YOU } from '../items/order.ts'
import { newList } from '../organize/new-list.ts'
import type { InboxItem } from '../types.ts'

/*
 * For You: messages that an automation or the person picked for the person’s own feed. They stay
 * where they were beside.
 */

const VIEW_KEY = 'forYou.view'

/** Characters of why a message is there. */
const WHY = 300

/** `same`: it was there already, unchanged. */
export function markForYou(
  item: InboxItem,
  by: string,
  why = '',
  at = inbox().e.store.now(),
): { same: boolean; open: string } {
  const line = whyLine(why)
  const { foryou } = item
  const same = foryou?.by === by && (foryou.why ?? '') === line
  if (!same) {
    const mark = { by, why: line || undefined, at: foryou?.at ?? at }
    inbox().items.put({ ...item, foryou: compact(mark) })
    tellForYou(item.id)
  }
  return { same, open: `#/inbox/items/${encodeURIComponent(item.id)}` }
}

export function unmarkForYou(marked: InboxItem[]) {
  const { items } = inbox()
  items.batch(() => {
    for (const { foryou, ...item } of marked) items.put(item)
  })
  for (const { id } of marked) tellForYou(id)
}

/** What an automation put there, in the order kept. */
export function forYouBy(by: string): InboxItem[] {
  return inbox().items.all(`${FOR_YOU} is not null and ${FOR_YOU} = ?`, [by])
}

/** One line, no longer than it may be. */
export function whyLine(text: unknown): string {
  return oneLine(text, WHY)
}

export function forYouRoutes(door: Door) {
  door.get('/inbox/for-you', (c) => {
    const { limit, before } = c.req.query()
    const size = Number(limit) > 0 ? Number(limit) : undefined
    return c.json(newList({ foryou: true, before, limit: size }))
  })
  door.get('/inbox/for-you/view', (c) => c.json({ view: forYouView() }))
  door.put('/inbox/for-you/view', async (c) => {
    const { view } = await bodyOf(c)
    return c.json({ view: keepForYouView(view) })
  })
}

/** How the screen lays them out. */
function forYouView(): 'cards' | 'grid' {
  return inbox().state.get<unknown>(VIEW_KEY, 'cards') === 'grid' ? 'grid' : 'cards'
}

/** What is neither leaves it as it is. */
function keepForYouView(view: unknown) {
  if (view === 'cards' || view === 'grid') inbox().state.set(VIEW_KEY, view)
  return forYouView()
}

function tellForYou(id: string) {
  inbox().e.events.emit({ kind: 'app', app: 'inbox', what: 'for-you', id })
  changed()
}
