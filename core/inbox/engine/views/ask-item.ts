import { type Ask, whenOf } from '#packages/contracts'
import { inbox } from '../bound.ts'
import { serviceName } from '../shared.ts'
import type { FeedItem } from '../types.ts'

/** The asks that wait for the person, of one app where it is named, and that hold all words. */
export function waitingAsks(words: string[], app?: string): Ask[] {
  return inbox()
    .e.asks.waiting()
    .filter((ask) => (!app || ask.app === app) && askHolds(ask, words))
}

/** An ask among the items. */
export function askItem({ id, app, at, title, sub = '' }: Ask): FeedItem {
  return {
    id,
    kind: 'ask',
    source: app,
    place: '',
    at,
    title,
    text: sub,
    why: '',
    link: `#/inbox/ask/${id}`,
    openLabel: `Open in ${serviceName(app)}`,
    needsYou: true,
    urgency: 'today',
    day: whenOf(at, { day: true }),
    state: 'new',
  }
}

function askHolds({ title, sub = '', quote, app }: Ask, words: string[]) {
  const text = [title, sub, quote?.text ?? '', serviceName(app)].join('\n').toLowerCase()
  return words.every((word) => text.includes(word))
}
