import assert from 'node:assert/strict'
import { test } from 'node:test'
import { inEngine, type LoadedConnector } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { inbox } from '../bound.ts'
import { messageOf } from '../test-inbox.ts'
import type { InboxItem } from '../types.ts'
import { snoozeUntil, untilWords } from './snooze.ts'
import {
  isNew,
  messageBefore,
  messagesBefore,
  storyEnds,
  storyKey,
  storyOf,
  storyWords,
} from './story.ts'
import { deadlineIn, urgencyOf } from './urgency.ts'

// 17 October 2026 is a Saturday.
const at = (day: number, time: string) => new Date(`2026-10-${day}T${time}`).getTime()

for (const [now, when, until] of [
  [at(17, '14:59'), 'later-today', at(17, '18:00')],
  [at(17, '15:20'), 'later-today', at(17, '19:00')],
  [at(17, '23:30'), 'later-today', at(18, '03:00')],
  [at(17, '07:00'), 'tomorrow', at(18, '08:00')],
  [at(17, '07:00'), 'next-week', at(19, '08:00')],
  [at(18, '07:00'), 'next-week', at(19, '08:00')],
  [at(19, '07:00'), 'next-week', at(26, '08:00')],
  [at(17, '07:00'), '2026-10-20', at(20, '08:00')],
  [at(17, '07:00'), at(17, '07:01'), at(17, '07:01')],
  [at(17, '07:00'), 'Monday', at(19, '08:00')],
  [at(19, '09:00'), 'monday', at(26, '08:00')],
  [at(17, '07:00'), 'next week', at(19, '08:00')],
  [at(17, '07:00'), '2026-10-20 14:07', at(20, '14:07')],
] as const) {
  test(`a snooze on ${new Date(now).toString().slice(0, 21)} until ${when}`, () => {
    assert.equal(snoozeUntil(when, now), until)
  })
}

for (const [when, line] of [
  [at(17, '07:00'), 'That time has passed.'],
  [Number.NaN, 'That time has passed.'],
  [1e18, 'That isn’t a day.'],
  ['20-10-2026', 'That isn’t a day.'],
  ['', 'That isn’t a day.'],
  ['2026-02-30', 'That isn’t a day.'],
  ['2026-13-01', 'That isn’t a day.'],
  ['2026-10-17', 'That day has passed.'],
] as const) {
  test(`no snooze until ${when}`, () => {
    assert.throws(() => snoozeUntil(when, at(17, '09:00')), { line, status: 400 })
  })
}

for (const [time, words] of [
  [at(17, '18:05'), /^18:05$/],
  [at(18, '08:00'), /^tomorrow at 08:00$/],
  [at(20, '08:00'), /^Tuesday at 08:00$/],
  [at(27, '08:00'), /27.* at 08:00$/],
] as const) {
  test(`a snooze reads ${words}`, () => assert.match(untilWords(time, at(17, '23:00')), words))
}

for (const [text, urgency, deadline] of [
  ['Can you send it by 5pm?', 'hours', '5pm'],
  ['Please review by Friday', 'whenever', 'by Friday'],
  ['It’s due  friday', 'today', 'due Friday'],
  ['due tomorrow', 'today', 'due tomorrow'],
  ['Urgent: checkout is down', 'hours', 'Urgent'],
  ['I’ll call at 10:30 tomorrow', 'today', 'tomorrow'],
  ['See you on Monday at 10:30', 'whenever', 'at 10:30'],
  ['today’s numbers', 'whenever', undefined],
  ['before Friday’s call', 'whenever', undefined],
  ['Send it by end of day', 'hours', 'by end of day'],
  ['Send it end of day', 'whenever', undefined],
] as const) {
  test(`“${text}” is for ${urgency}`, () => {
    const item = messageOf({ text })
    assert.deepEqual([urgencyOf(item), deadlineIn(text)], [urgency, deadline])
  })
}

test('an app’s item is as urgent as its rank', () => {
  const raised = { app: 'spaces', key: 'rent', open: '#/spaces' }
  const urgencies = [1, 0.6, 0.59].map((rank) => urgencyOf(messageOf({ raised, rank })))
  assert.deepEqual(urgencies, ['hours', 'today', 'whenever'])
})

test('only what waits and was never opened is new', () => {
  const cases: [Partial<InboxItem>, boolean][] = [
    [{}, true],
    [{ mine: true }, false],
    [{ opened: 1 }, false],
    [{ state: 'snoozed', until: 5 }, true],
    [{ state: 'snoozed', until: 6 }, false],
    [{ state: 'not-important' }, false],
  ]
  for (const [item, fresh] of cases) {
    assert.equal(isNew(messageOf(item), 5), fresh, JSON.stringify(item))
  }
})

test('a story is one conversation in one account, in the order of its times', async (t) => {
  const { e } = await testApp(t)
  inEngine(e, () => {
    const put = (id: string, time: number, more: Partial<InboxItem> = {}) =>
      inbox().items.put(messageOf({ id, at: time, thread: 'web', account: 'acme', ...more }))
    put('m-5', 1_000)
    put('m-3', 999)
    const last = put('m-2', 1_000)
    put('m-1', 2_000, { account: 'other' })
    put('m-0', 2_000, { account: undefined })
    const ids = (items: InboxItem[]) => items.map(({ id }) => id)

    assert.deepEqual(ids(storyOf(last)), ['m-3', 'm-2', 'm-5'])
    const { head, newest, count } = storyEnds(last)
    assert.deepEqual([head.id, newest.id, count], ['m-3', 'm-5', 3])
    assert.equal(messageBefore(last)?.id, 'm-3')
    assert.deepEqual(ids(messagesBefore(last, 12)), ['m-3', 'm-5'])
    assert.deepEqual(ids(messagesBefore(last, 1)), ['m-5'])

    const raised = { app: 'spaces', key: 'rent', open: '#/spaces' }
    const item = messageOf({ raised, thread: 'app:rent' })
    assert.deepEqual([storyKey(item), storyOf(item)], [undefined, [item]])
  })
})

test('a conversation is called what its connector calls it', async (t) => {
  const { e } = await testApp(t)
  const stories = (...kinds: string[]) => ({
    inbox: {
      stories: Object.fromEntries(
        kinds.map((kind) => [kind, { words: `a ${kind}`, key: '', fresh: '' }]),
      ),
    },
  })
  e.known.connectors.push(
    { id: 'google', ...stories('thread') } as LoadedConnector,
    { id: 'telegram', ...stories('chat') } as LoadedConnector,
    { id: 'slack', ...stories('thread', 'dm') } as LoadedConnector,
  )
  inEngine(e, () => {
    const words = (service: string, story?: string) => storyWords(messageOf({ service, story }))
    assert.deepEqual(
      [
        words('gmail'),
        words('gmail', 'thread'),
        words('telegram'),
        words('slack'),
        words('sentry'),
      ],
      [undefined, 'a thread', 'a chat', undefined, undefined],
    )
  })
})
