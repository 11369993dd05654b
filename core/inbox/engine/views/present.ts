import { present as compact, whenOf } from '#packages/contracts'
import { inbox } from '../bound.ts'
import { carriedOf, wordless } from '../carried/carried.ts'
import { inFeed, needsYou, stateOf } from '../items/states.ts'
import { titleOf } from '../items/title.ts'
import { serviceName } from '../shared.ts'
import { urgencyOf } from '../stories/urgency.ts'
import type { Face, FeedItem, InboxItem } from '../types.ts'

/** How many of those behind a message are shown. */
const FACES = 3

/** An item as the feed and the list of everything show it. */
export function present(item: InboxItem, now = inbox().e.store.now()): FeedItem {
  const { raised, task, follow } = item
  const { tasks } = inbox().e
  const waits = needsYou(item, now)
  const its = task ? tasks.get(task) : undefined
  return compact<FeedItem>({
    id: item.id,
    kind: raised ? 'app' : 'message',
    source: item.service,
    place: item.place,
    at: item.at,
    sender: raised ? undefined : item.from.name,
    pic: picOf(item),
    faces: facesOf(item),
    mentionsYou: item.mentionsYou,
    subject: item.subject,
    title: titleOf(item),
    text: item.text,
    ...carriedParts(item),
    why: inFeed(item) ? item.why : '',
    account: raised ? undefined : item.account,
    link: raised?.open ?? item.link,
    openLabel: openLabel(item),
    needsYou: waits || undefined,
    urgency: waits ? urgencyOf(item) : undefined,
    day: whenOf(item.at, { day: true }),
    state: stateOf(item, now),
    task: its,
    follow: follow && !its ? { app: follow.app, label: follow.label } : undefined,
  })
}

/** The path of the sender’s picture. */
export function picOf({ raised, bot, service, account, from }: InboxItem): string | undefined {
  if (raised || bot || !from.id) return undefined
  return inbox().e.people.picture(service, account, from.id)
}

/** Who is behind a message, where that is more than its sender. */
export function facesOf({ bot, service, account, people = [] }: InboxItem): Face[] | undefined {
  if (bot || people.length < 2) return undefined
  const { picture } = inbox().e.people
  return people
    .slice(0, FACES)
    .map(({ id, name }) => compact({ name, pic: id ? picture(service, account, id) : undefined }))
}

/** What it carries, as each of the lists shows it. */
export function carriedParts(item: InboxItem) {
  return { attachments: carriedOf(item), wordless: wordless(item) || undefined }
}

export function openLabel({ raised, service }: InboxItem): string {
  return raised?.label ?? `Open in ${serviceName(service)}`
}
