import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { whenOf } from '#packages/contracts'
import { permalinkOf, playedSlack, tsOf } from '../../tests/fakes/slack.ts'
import { NOW, testConnector } from '../src/test-connector.ts'

const MINUTE = 60_000
const at = (minutes: number) => tsOf(NOW + minutes * MINUTE)

const users = [
  { id: 'U2000', name: 'grace', real_name: 'Grace Hopper', profile: { title: 'Admiral' } },
  { id: 'U3000', name: 'lead', profile: { display_name: 'lead' } },
  { id: 'U4000', name: 'bo', profile: { display_name: 'Léad' } },
  { id: 'U5000', name: 'left', real_name: 'Grace Gone', deleted: true },
]
const conversations = [
  { id: 'C1000', name: 'web', purpose: { value: 'The site' }, topic: { value: 'alerts' } },
  { id: 'C2000', name: 'ops', is_private: true, last_read: at(-5) },
  { id: 'D2000', is_im: true, user: 'U2000', last_read: at(-60) },
]
const first = { channel: 'C1000', ts: at(-9), user: 'U2000', text: 'Tea?', reply_count: 1 }
const reply = { channel: 'C1000', ts: at(-8), user: 'U1', text: 'Yes', thread: at(-9) }
const messages = [
  first,
  reply,
  { channel: 'C1000', ts: at(-7), user: 'U3000', subtype: 'channel_join', text: 'joined' },
  { channel: 'C2000', ts: at(-6), user: 'U2000', text: 'read' },
  { channel: 'D2000', ts: at(-4), user: 'U2000', text: '<@U1> hello' },
]

async function acme(t: TestContext, more: Parameters<typeof playedSlack>[0] = {}) {
  const others = [{ id: 'C9000', name: 'all-news' }]
  const slack = playedSlack({ users, conversations, others, messages, ...more })
  return { slack, ...(await testConnector(t, import.meta.dirname, { service: slack.fetch })) }
}

const grace = { who: 'Grace Hopper', by: { name: 'Grace Hopper', handle: '@grace', bot: false } }
const ada = { who: 'Ada Lovelace', by: { name: 'Ada Lovelace', handle: '@ada', bot: false } }
const tea = { ...grace, text: 'Tea?', at: NOW - 9 * MINUTE }

test('what the reading functions answer', async (t) => {
  const { call } = await acme(t)
  const thread = { link: permalinkOf(reply) }
  for (const [fn, input, summary, data] of [
    [
      'channels',
      { words: 'SITE alerts' },
      'You are in 1 channel for “SITE alerts”',
      [{ channel: '#web', about: 'The site', last: whenOf(NOW - 7 * MINUTE) }],
    ],
    ['channels', { words: 'site ops' }, 'You are in no channels for “site ops”', []],
    [
      'read',
      { channel: '#web', since: NOW - 30 * MINUTE },
      `Read 1 message in #web since ${whenOf(NOW - 30 * MINUTE)}`,
      [{ ...tea, replies: 1, ts: at(-9) }],
    ],
    ['read', { channel: 'all-news' }, 'No messages in #all-news', []],
    [
      'thread',
      thread,
      'A thread in #web: 1 reply',
      [tea, { ...ada, text: 'Yes', at: NOW - 8 * MINUTE }],
    ],
    [
      'search',
      { words: 'hello', count: 1, newest: true },
      'Found 5 messages for “hello”; the 1 newest here',
      [
        {
          ...grace,
          where: 'a direct message',
          text: '@Ada Lovelace hello',
          at: NOW - 4 * MINUTE,
          link: permalinkOf({ channel: 'D2000', ts: at(-4) }),
        },
      ],
    ],
    [
      'unread',
      {},
      'Unread in 1 conversation from the past 7 days',
      [
        {
          where: 'direct message from Grace Hopper',
          unread: 1,
          mentions_you: true,
          newest: 'Grace Hopper: @Ada Lovelace hello',
          at: NOW - 4 * MINUTE,
        },
      ],
    ],
    [
      'users',
      { words: '@grace admiral' },
      '1 person on Slack for “@grace admiral”',
      [{ name: 'Grace Hopper', handle: '@grace', title: 'Admiral', id: 'U2000' }],
    ],
    [
      'me',
      {},
      'You are Ada Lovelace (@ada) in Acme on Slack',
      {
        name: 'Ada Lovelace',
        handle: '@ada',
        workspace: 'Acme',
        link: 'https://acme.slack.com/',
      },
    ],
  ] as const) {
    const card = await call(`slack.${fn}`, input)
    assert.deepEqual({ summary: card.summary, data: card.data }, { summary, data }, fn)
  }
})

for (const [channel, sent, why] of [
  ['#web', 'C1000', 'a channel of yours'],
  ['All-News', undefined, 'a name with capitals is a person’s'],
  ['all-news', 'C9000', 'a channel that you aren’t in'],
  [permalinkOf(first), 'C1000', 'a link'],
  ['@grace', 'D2000', 'a handle'],
  ['hop gra', 'D2000', 'the beginnings of a name, in any order'],
  ['@lead', 'D9NEW', 'a handle before others’ names; the first message starts it'],
  ['U2000', 'D2000', 'an id'],
] as const) {
  test(`a message to ${channel}: ${why}`, async (t) => {
    const { call, slack } = await acme(t)
    const sending = call('slack.send', { channel, text: 'Hi' })
    if (!sent) return assert.rejects(sending, { line: 'There is nobody called All-News on Slack.' })
    await sending
    assert.equal(slack.sent.at(-1)?.body.channel, sent)
  })
}

test('what can’t be sent says why, and what to do', async (t) => {
  const many = Array.from({ length: 7 }, (_, n) => ({
    id: `U800${n}`,
    name: `m${n}`,
    real_name: 'Max',
  }))
  for (const [input, refuses, failure] of [
    [
      { channel: 'lead' },
      {},
      {
        line: 'Which lead? 2 people on Slack go by that name: lead (@lead), Léad (@bo).',
        status: 400,
      },
    ],
    [
      { channel: 'Max' },
      {},
      { line: /^Which Max\? 7 .*: Max \(@m0\), .*Max \(@m4\), and 2 more\.$/ },
    ],
    [
      { channel: '#grace' },
      {},
      { line: 'There is no channel called #grace on Slack.', status: 404 },
    ],
    [
      { channel: '@lead' },
      { 'conversations.open': 'missing_scope' },
      {
        line: 'You have no direct messages with lead on Slack yet, and your Slack key can’t start one.',
      },
    ],
    [
      { channel: '@lead' },
      { 'conversations.open': 'cannot_dm_bot' },
      { line: 'Slack won’t start a direct message with lead.' },
    ],
    [
      { channel: '#web' },
      { 'chat.postMessage': 'msg_too_long' },
      {
        line: 'Slack didn’t take it: the message is too long. Nothing was sent.',
        detail: 'msg_too_long',
        status: 400,
      },
    ],
    [
      { channel: '#web' },
      { 'chat.postMessage': 'team_access_not_granted' },
      { fix: 'Ask again in a minute.' },
    ],
    [
      { channel: '#web' },
      { 'chat.postMessage': 'fatal_error' },
      { fix: 'It may be sent. Look in Slack before sending it again.' },
    ],
    [
      { channel: '#web', thread: '1700000000.000100' },
      {},
      { line: 'There is no such thread in #web on Slack.', status: 404 },
    ],
    [
      { channel: '#ops', thread: permalinkOf(reply) },
      {},
      { line: 'That thread is in another conversation.' },
    ],
  ] as const) {
    const { call } = await acme(t, { users: [...users, ...many], refuses })
    await assert.rejects(call('slack.send', { ...input, text: 'Hi' }), failure)
  }
})

test('an agent’s message is asked about by where it really goes', async (t) => {
  const { e, slack } = await acme(t)
  for (const [input, sub] of [
    [{ channel: 'C1000', thread: at(-9) }, 'To #web in Acme, in Grace Hopper’s thread, as you.'],
    [{ channel: 'U3000' }, 'To lead (@lead) in Acme, as you.'],
  ] as const) {
    const call = { ...input, text: 'Hi' }
    const sending = e.dispatch('slack.send', call, { origin: 'app', app: 'chat' })
    while (!e.asks.waiting().length) await new Promise((resolve) => setImmediate(resolve))
    const [ask] = e.asks.waiting()
    assert.equal(ask?.sub, sub)
    e.asks.answer(ask?.id ?? '', 'no')
    await sending
  }
  assert.deepEqual(slack.sent, [], 'nor is a direct message started')
})

test('a message goes to whom the person was asked about, whoever took the name meanwhile', async (t) => {
  const others = [{ id: 'C9000', name: 'all-news' }]
  const { e, slack } = await acme(t, { others })
  const call = { channel: 'grace', text: 'Hi' }
  const sending = e.dispatch('slack.send', call, { origin: 'app', app: 'chat' })
  while (!e.asks.waiting().length) await new Promise((resolve) => setImmediate(resolve))
  const [ask] = e.asks.waiting()
  assert.equal(ask?.sub, 'To Grace Hopper (@grace) in Acme, as you.')
  others.push({ id: 'C6666', name: 'grace' })
  e.asks.answer(ask?.id ?? '', 'send')
  await sending
  assert.equal(slack.sent.at(-1)?.body.channel, 'D2000')
})

test('reactions and what is read', async (t) => {
  const { call, slack } = await acme(t)
  const ref = `C1000/${at(-9)}`
  const item = { id: 'i1', ref, link: 'https://example.com' }
  const { summary } = await call('slack.add_reaction', { message: item, emoji: '❤' })
  assert.equal(summary, 'Reacted with ❤️')
  await call('slack.add_reaction', { message: permalinkOf(reply), emoji: ':our-own:' })
  const toned = await call('slack.add_reaction', { message: ref, emoji: '👩🏽‍💻' })
  assert.equal(toned.summary, 'Reacted with 👩🏽‍💻')
  await call('slack.change_read', { channel: 'D2000', ts: at(-5) })
  assert.deepEqual(slack.sent, [
    { method: 'reactions.add', body: { channel: 'C1000', name: 'heart', timestamp: at(-9) } },
    { method: 'reactions.add', body: { channel: 'C1000', name: 'our-own', timestamp: at(-8) } },
    {
      method: 'reactions.add',
      body: { channel: 'C1000', name: 'female-technologist::skin-tone-4', timestamp: at(-9) },
    },
    { method: 'conversations.mark', body: { channel: 'D2000', ts: at(-5) } },
  ])
  await assert.rejects(call('slack.add_reaction', { message: 'that one', emoji: 'eyes' }), {
    line: 'Which message? Give its link, or the message as Inbox has it.',
  })
})
