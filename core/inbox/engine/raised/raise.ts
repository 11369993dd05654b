import { badInput, messageOf, present } from '#packages/contracts'
import type { InboxHook } from '#packages/engine'
import { changed, inbox } from '../bound.ts'
import { thingOf } from '../items/thing.ts'
import { RANK, raisedId, thingId } from '../shared.ts'
import type { InboxItem } from '../types.ts'

/**
 * Puts an app’s item into the Inbox. The same one again leaves what the person did with it; one
 * whose title or text changed is new. Answers the item’s id. Throws 400.
 */
export function raise(asked: Parameters<InboxHook['raise']>[0]): string {
  const [app, key, title] = [asked.app, asked.key, asked.title].map((text) => text?.trim() ?? '')
  const { open, label } = asked
  if (!app || !key || !title || !open) {
    throw badInput('An item for Inbox needs its app, a key, a title and where it opens.')
  }
  if (!open.startsWith('#/')) {
    throw badInput('An item for Inbox opens at an address in the window (#/<app>/…).')
  }

  const { e, items } = inbox()
  const id = raisedId(app, key)
  const before = items.get(id)
  const text = asked.text?.trim() ?? ''
  const now = e.store.now()
  const isChanged = before?.subject !== title || before.text !== text
  const why = sentence(asked.why)
  const item: InboxItem = {
    ...before,
    id,
    ref: key,
    service: app,
    thread: `app:${key}`,
    from: { name: asked.who?.trim() ?? '' },
    subject: title,
    text,
    place: asked.place?.trim() ?? '',
    at: asked.at ?? (isChanged ? now : before.at),
    link: open,
    kind: 'app',
    attachments: [],
    raised: present({ app, key, open, label }),
    seen: before?.seen ?? now,
    judged: 'raised',
    kept: true,
    rank: RANK[asked.urgency ?? 'today'] ?? RANK.today,
    sure: 1,
    why,
    reasons: why ? [why] : [],
    state: isChanged ? 'new' : before.state,
  }
  if (isChanged) {
    delete item.opened
    delete item.until
  }
  items.put(item)
  e.things.add(thingOf(item))
  changed()
  return id
}

/** Takes an app’s item away. */
export function clear(app: string, key: string) {
  const { e, items } = inbox()
  const id = raisedId(app.trim(), key.trim())
  items.del(id)
  e.things.remove(thingId(id)).catch((error) => {
    e.log('inbox: an item that was taken away is still a thing', messageOf(error))
  })
  changed()
}

function sentence(words = '') {
  const text = words.trim()
  return !text || /[.!?…]$/.test(text) ? text : `${text}.`
}
