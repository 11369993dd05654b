import { join } from 'node:path'
import type { TestContext } from 'node:test'
import { inEngine } from '#packages/engine'
import { type TestAppOptions, testApp } from '#packages/engine/test-app.ts'
import { makeId } from '#packages/store'
import { inbox } from './bound.ts'
import { readThrough } from './sources/source.ts'
import type { InboxItem, InboxSource } from './types.ts'

/**
 * The Inbox of an engine whose services are played: Slack alone, without accounts or messages,
 * unless the test says otherwise. Nothing is started, unless the app is `whole`, with its functions
 * and routes. `within` runs work with the engine in hand.
 */
export async function startInbox(
  t: TestContext,
  played: Partial<InboxSource> = {},
  { whole = false, ...options }: TestAppOptions & { whole?: boolean } = {},
) {
  const app = await testApp(t, whole ? join(import.meta.dirname, '..') : undefined, options)
  const within = <T>(work: () => T) => inEngine(app.e, work)
  const source: InboxSource = {
    connected: () => ['slack'],
    accounts: () => [],
    items: async () => [],
    send: async () => {},
    ...played,
  }
  within(() => readThrough(source))
  return { ...app, within, inbox: within(inbox) }
}

/** A message as a look keeps it, with an id of its own. */
export function messageOf(item: Partial<InboxItem> = {}): InboxItem {
  const id = item.id ?? makeId('m')
  return {
    id,
    ref: `ref of ${id}`,
    service: 'slack',
    thread: `thread of ${id}`,
    from: { name: 'Ann' },
    text: 'Hello',
    place: '#web',
    at: 1,
    link: 'https://slack.test/1',
    kind: 'message',
    attachments: [],
    seen: 1,
    judged: item.mine ? 'mine' : 'waiting',
    kept: false,
    rank: 0,
    sure: 0,
    why: '',
    reasons: [],
    state: 'new',
    ...item,
  }
}
