import type { InboxView, ViewItem, ViewStore } from '#packages/engine'
import { conversationOf, isPullLink } from '../conversations/thread.ts'
import { isOpening, keptEntries } from './entries.ts'
import { keptWho } from './who.ts'

/** A conversation that GitHub hasn’t told yet, from what the Inbox kept of it. */
export function keptView(item: ViewItem, store: ViewStore): InboxView {
  const first = store.story[0] ?? item
  const { repo, number } = conversationOf(item.thread) ?? { repo: item.place, number: 0 }
  const isPull = item.story ? item.story === 'pull' : isPullLink(item.link)
  return {
    origin: 'github',
    kind: isPull ? 'pull' : 'issue',
    repo,
    number,
    title: titleOf(first.subject),
    author: keptWho(first),
    labels: [],
    assignees: [],
    body: isOpening(first) ? first.text : '',
    opened: first.at,
    entries: keptEntries(store),
    whole: false,
    state: 'open',
    ...(isPull ? { reviewers: [] } : { linked: [] }),
  }
}

/** A subject without the number in front. */
export function titleOf(subject = ''): string {
  return subject.replace(/^#\d+\s*/, '')
}
