import assert from 'node:assert/strict'
import { join } from 'node:path'
import { test } from 'node:test'
import type { KeptItem } from '#packages/engine'
import { type PlayedMessage, permalinkOf, playedSlack, tsOf } from '../../../tests/fakes/slack.ts'
import { NOW, testConnector } from '../../src/test-connector.ts'
import { reader } from './index.ts'
import type { ThreadDetail } from './thread.ts'

const FOLDER = join(import.meta.dirname, '..')
const MINUTE = 60_000
const at = (minutes: number) => tsOf(NOW + minutes * MINUTE)

const users = [
  { id: 'U2', name: 'grace', profile: { display_name: 'Grace', image_72: 'https://a.test/g' } },
  { id: 'U3', name: 'robo', real_name: 'Robo', is_bot: true },
]
const conversations = [
  { id: 'C1', name: 'web' },
  { id: 'D1', is_im: true, user: 'U2' },
  { id: 'G1', is_mpim: true, name: 'mpdm-ada--grace--bo-1' },
]

const keptOf = ({ channel, ts, thread }: PlayedMessage): KeptItem => ({
  id: `${channel}/${ts}`,
  thread: `${channel}/${thread ?? ts}`,
  text: '',
  kind: 'message',
  link: permalinkOf({ channel, ts, ...(thread && { thread }) }),
  from: { name: '' },
})

test('messages as the Inbox takes them', async (t) => {
  const file = { name: 'plan.pdf', filetype: 'pdf' }
  const messages = [
    { channel: 'C1', ts: at(-9), user: 'U2', username: 'grace', text: '<@U1> see <#C1>' },
    { channel: 'C1', ts: at(-8), user: 'U3', text: 'Done', thread: at(-9) },
    { channel: 'D1', ts: at(-7), user: 'U1', text: '', files: [file] },
    { channel: 'G1', ts: at(-6), username: 'hook', subtype: 'bot_message', text: 'Built' },
    { channel: 'C9', ts: at(-5), user: 'U2', text: 'in a channel of others' },
  ]
  const slack = playedSlack({ users, conversations, others: [{ id: 'C9' }], messages })
  const { services } = await testConnector(t, FOLDER, { service: slack.fetch })
  const items = await services.items('slack', undefined, NOW - 60 * MINUTE)
  const grace = { id: 'U2', name: 'Grace', handle: '@grace' }
  const stamp = { service: 'slack', account: 'ada' }
  assert.deepEqual(items, [
    {
      ...stamp,
      id: `C1/${at(-9)}`,
      thread: `C1/${at(-9)}`,
      at: NOW - 9 * MINUTE,
      from: { ...grace, pic: 'https://a.test/g' },
      text: '@Ada Lovelace see #web',
      link: permalinkOf({ channel: 'C1', ts: at(-9) }),
      kind: 'mention',
      place: '#web',
      facts: { mentions: [{ id: 'U1', name: 'Ada Lovelace', handle: '@ada', you: true }] },
      story: 'thread',
    },
    {
      ...stamp,
      id: `C1/${at(-8)}`,
      thread: `C1/${at(-9)}`,
      at: NOW - 8 * MINUTE,
      from: { name: 'Robo', id: 'U3' },
      text: 'Done',
      kind: 'message',
      place: '#web',
      link: permalinkOf({ channel: 'C1', ts: at(-8), thread: at(-9) }),
      bot: true,
      story: 'thread',
    },
    {
      ...stamp,
      id: `D1/${at(-7)}`,
      thread: 'D1',
      at: NOW - 7 * MINUTE,
      text: '',
      from: { name: 'Ada Lovelace', id: 'U1' },
      kind: 'message',
      place: 'Grace',
      mine: true,
      link: permalinkOf({ channel: 'D1', ts: at(-7) }),
      attachments: [{ kind: 'file', name: 'plan.pdf', type: 'pdf' }],
      story: 'dm',
      facts: { direct: true, people: [grace] },
    },
    {
      ...stamp,
      id: `G1/${at(-6)}`,
      thread: 'G1',
      at: NOW - 6 * MINUTE,
      text: 'Built',
      from: { name: 'hook' },
      kind: 'message',
      place: 'ada, grace, bo',
      bot: true,
      link: permalinkOf({ channel: 'G1', ts: at(-6) }),
      story: 'dm',
      facts: { direct: true, people: [{ handle: '@grace' }, { handle: '@bo' }] },
    },
  ])
})

test('the first message of a conversation that has just begun comes in', async (t) => {
  const mine = [{ id: 'C1', name: 'web' } as { id: string }]
  const messages = [{ channel: 'C1', ts: at(-1), user: 'U2', text: 'Hello' }]
  const begun = Array.from({ length: 250 }, (_, n) => ({ id: `D${n}`, is_im: true, user: 'U2' }))
  let slack = playedSlack({ users, conversations: mine, messages })
  const { services } = await testConnector(t, FOLDER, { service: (asked) => slack.fetch(asked) })
  const look = async () =>
    (await services.items('slack', undefined, NOW)).map(({ place, text }) => ({ place, text }))
  assert.deepEqual(await look(), [{ place: '#web', text: 'Hello' }])

  const first = { channel: 'D249', ts: at(1), user: 'U2', text: 'Tea?' }
  slack = playedSlack({ users, conversations: begun, messages: [first] })
  assert.deepEqual(await look(), [{ place: 'Grace', text: 'Tea?' }])
})

test('someone who couldn’t be named for a moment is asked about again', async (t) => {
  const messages = [{ channel: 'C1', ts: at(-1), user: 'U2', text: 'Hello' }]
  const slack = playedSlack({ users, messages })
  let isBusy = true
  const { services } = await testConnector(t, FOLDER, {
    service: (request) =>
      isBusy && request.url.includes('users.info')
        ? new Response('', { status: 429 })
        : slack.fetch(request),
  })
  const writer = async () => (await services.items('slack', undefined, NOW))[0]?.from.name
  assert.equal(await writer(), 'U2')
  isBusy = false
  assert.equal(await writer(), 'Grace')
})

test('a message that names very many keeps nobody else’s writer nameless', async (t) => {
  const crowd = Array.from({ length: 50 }, (_, n) => `<@U9${n}>`).join(' ')
  const messages = [
    { channel: 'C1', ts: at(-1), user: 'U3', text: crowd },
    { channel: 'C1', ts: at(-2), user: 'U2', text: 'Hello' },
  ]
  const slack = playedSlack({ users, messages })
  let answers = 10
  const { services } = await testConnector(t, FOLDER, {
    service: (request) =>
      request.url.includes('users.info') && answers-- <= 0
        ? new Response('', { status: 429 })
        : slack.fetch(request),
  })
  const items = await services.items('slack', undefined, NOW - MINUTE)
  assert.deepEqual(
    items.map(({ from }) => from.name),
    ['Grace', 'Robo'],
  )
})

test('reading back goes on before the day at which the search ends', async (t) => {
  const marks: string[] = []
  const service = ({ url }: Request) => {
    const { pathname, searchParams } = new URL(url)
    if (!pathname.endsWith('search.messages')) return playedSlack().fetch(new Request(url))
    marks.push(`${searchParams.get('query')} ${searchParams.get('page')}`)
    const match = (id: string) => ({ ts: at(-1), user: 'U1', text: 'x', channel: { id } })
    const matches = [match('C1'), match('C1'), match('C1'), match('C9')]
    return Response.json({ ok: true, messages: { total: 400, matches, paging: { pages: 200 } } })
  }
  await testConnector(t, FOLDER, { service })
  const day = (time: number) => new Date(time).toISOString().slice(0, 10)
  const b = day(NOW - MINUTE + 36 * 60 * MINUTE)
  const [first, last, moved, end] = [
    await reader.page(NOW, 'garbage'),
    await reader.page(NOW, '{"p":100}'),
    await reader.page(NOW, JSON.stringify({ p: 1, b })),
    await reader.page(NOW, JSON.stringify({ p: 100, b })),
  ]
  assert.deepEqual(
    { total: first.total, next: [first, last, moved, end].map(({ next }) => next) },
    {
      total: 300,
      next: ['{"p":2}', JSON.stringify({ p: 1, b }), JSON.stringify({ p: 2, b }), null],
    },
  )
  const after = `after:${day(NOW - 36 * 60 * MINUTE)}`
  assert.deepEqual(marks.slice(0, 3), [
    `${after} null`,
    `${after} 100`,
    `${after} before:${b} null`,
  ])
})

test('a thread: its first message, all of it, and an answer', async (t) => {
  const first = { channel: 'C1', ts: at(-9), user: 'U2', text: 'Tea?' }
  const reactions = [
    { name: 'tea', count: 2, users: ['U1', 'U2'] },
    { name: 'gone', count: 0 },
  ]
  const reply = { channel: 'C1', ts: at(-8), user: 'U1', text: 'Yes', thread: at(-9), reactions }
  const slack = playedSlack({ users, messages: [reply, first] })
  const { services } = await testConnector(t, FOLDER, { service: slack.fetch })
  const opening = await services.first('slack', undefined, keptOf(reply))
  assert.deepEqual(
    { id: opening?.id, link: opening?.link, story: opening?.story },
    { id: `C1/${at(-9)}`, link: permalinkOf(first), story: 'thread' },
  )
  assert.equal(await services.first('slack', undefined, keptOf(first)), null)

  assert.deepEqual(await services.detail('slack', undefined, keptOf(reply), []), {
    kind: 'thread',
    messages: [
      {
        id: `C1/${at(-9)}`,
        user: 'U2',
        name: 'Grace',
        at: NOW - 9 * MINUTE,
        text: 'Tea?',
        reactions: [],
        attachments: [],
      },
      {
        id: `C1/${at(-8)}`,
        user: 'U1',
        name: 'Ada Lovelace',
        at: NOW - 8 * MINUTE,
        text: 'Yes',
        mine: true,
        attachments: [],
        reactions: [{ name: 'tea', count: 2, by: ['Ada Lovelace', 'Grace'], mine: true }],
      },
    ],
  })

  const text = 'He wrote <!channel> & left'
  await services.send('slack', undefined, { thread: `C1/${at(-9)}`, text })
  await services.send('slack', undefined, { thread: 'D1', text: 'Hi' })
  assert.deepEqual(
    slack.sent.map(({ body }) => body),
    [
      { channel: 'C1', text: 'He wrote &lt;!channel&gt; &amp; left', thread_ts: at(-9) },
      { channel: 'D1', text: 'Hi' },
    ],
  )
})

test('a long thread is read to its newest reply', async (t) => {
  const first = { channel: 'C1', ts: at(-900), user: 'U2', text: null as unknown as string }
  const replies = Array.from({ length: 450 }, (_, n) => ({
    channel: 'C1',
    ts: at(n - 800),
    user: 'U2',
    text: 'x',
    thread: first.ts,
  }))
  const slack = playedSlack({ users, messages: [first, ...replies] })
  const { services } = await testConnector(t, FOLDER, { service: slack.fetch })
  const detail = await services.detail('slack', undefined, keptOf(first), [])
  const { messages } = detail as ThreadDetail
  assert.deepEqual(
    { length: messages.length, newest: messages.at(-1)?.at },
    { length: 451, newest: NOW - 351 * MINUTE },
  )
})

test('what kept messages carry is read with one call a conversation', async (t) => {
  const files = [{ name: 'a.txt' }]
  const messages = [
    { channel: 'C1', ts: at(-9), files },
    { channel: 'C1', ts: at(-7), text: 'nothing' },
    { channel: 'C1', ts: at(-6), thread: at(-9), files },
  ]
  const slack = playedSlack({ messages })
  const { services, requests } = await testConnector(t, FOLDER, { service: slack.fetch })
  const gone = [
    { channel: 'C1', ts: at(-8) },
    { channel: 'C2', ts: at(-8), thread: at(-9) },
  ]
  const carried = await services.carried('slack', undefined, [...messages, ...gone].map(keptOf))
  const text = [{ kind: 'file', name: 'a.txt', type: 'txt' }]
  assert.deepEqual(carried, {
    [`C1/${at(-9)}`]: text,
    [`C1/${at(-7)}`]: [],
    [`C1/${at(-8)}`]: [],
    [`C1/${at(-6)}`]: text,
    [`C2/${at(-8)}`]: [],
  })
  assert.equal(requests.length, 3)
})
