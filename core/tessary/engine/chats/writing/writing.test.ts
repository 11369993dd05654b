import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { WORDS_BYTES } from '#packages/contracts'
import { type GroupChange, headOf } from '#packages/contracts/tessary-crypto.ts'
import { putFriend } from '../../friends/records.ts'
import { writeGroup } from '../../groups/records.ts'
import { testDevice, testList, testPerson } from '../../test-home.ts'
import { until } from '../../test-homes.ts'
import { messagesOf } from '../kept/kept-chats.ts'
import type { chatView } from '../view/chat-view.ts'
import { noticeTo } from './notice-to.ts'

const [trip, left, family, second] = ['a', 'b', 'c', 'd'].map((letter) => letter.repeat(64))

/** Ada with a friend, who is in four groups, one of which she left. */
async function ada(t: TestContext) {
  const home = await testPerson(t, 'ada')
  const head = headOf(testList('bob', [testDevice('mac')]))
  assert.ok(head)
  const [root = head.by] = head.devices.map(({ id }) => id)
  putFriend(home.n, {
    handle: 'bob',
    root,
    head,
    how: 'made',
    since: 1,
    state: 'pinned',
    name: 'Bob',
  })
  for (const [id = '', name, handles] of [
    [trip, 'Trip', ['ada', 'bob']],
    [left, 'Left', ['bob']],
    [family, 'Family', ['ada']],
    [second, 'family', ['ada']],
  ] as const) {
    const members = handles.map((handle) => ({ handle, root: 'r' }))
    const by = { handle: 'ada', device: 'x' }
    const change = { v: 1, group: id, seq: 1, kind: 'make', name, members, by, who: '' }
    writeGroup(home.n, { id, changes: [change as GroupChange], since: 1 })
  }
  return home
}

test('what can’t be written is refused, and leaves nothing', async (t) => {
  const home = await ada(t)
  const say = (words: unknown, more = {}) => ({ words, ...more })
  const notice = (more: object) => ({ title: 'Done', text: 'All of it.', ...more })
  for (const [route, body, status, line] of [
    ['NO/say', say('Hi'), 404, 'There is no such chat.'],
    ['self/say', say(' \n'), 400, 'Write something first.'],
    ['self/say', say('x'.repeat(WORDS_BYTES + 1)), 400, 'That is too long for one message.'],
    ['self/say', say('"'.repeat(WORDS_BYTES)), 400, 'That is too long for one message.'],
    ['self/say', say('Hi', { reply: 'x' }), 404, 'That message isn’t in this chat any more.'],
    ['cleo/say', say('Hi'), 403, 'That person isn’t in your tessary.'],
    [`${left}/say`, say('Hi'), 403, 'You aren’t in this group.'],
    ['self/react', { id: 'x', emoji: '👍' }, 404, 'There is no such chat.'],
    ['bob/react', { id: 'x', emoji: 'x' }, 400, 'That isn’t an emoji.'],
    ['self/notice', notice({}), 404, 'A notice goes to a friend’s chat or a group’s.'],
    ['bob/notice', notice({ title: 'a\nb' }), 400, 'A notice needs a title of one line.'],
    ['bob/notice', notice({ text: ' ' }), 400, 'A notice needs a few words.'],
    [
      'bob/notice',
      notice({ press: { label: 'Open', link: 'http://a.example' } }),
      400,
      'A notice’s press opens an https link only.',
    ],
    ['self/forget', { id: 'x' }, 404, 'That message isn’t on this device any more.'],
  ] as const) {
    const answer = await home.ask(`POST /tessary/chats/${route}`, body)
    assert.deepEqual(
      { route, status: answer.status, line: answer.body.line },
      { route, status, line },
    )
  }
  const all = ['self', 'bob', left ?? ''].flatMap((chat) => messagesOf(home.n, chat))
  assert.deepEqual(all, [])
})

test('what is quoted counts with the words, and is a notice’s title where there are none', async (t) => {
  const { ask } = await ada(t)
  type View = ReturnType<typeof chatView>
  await ask('POST /tessary/chats/bob/notice', { title: 'Backup done', text: 'x'.repeat(100) })
  const { body } = await ask<View>('GET /tessary/chats/bob')
  const reply = body.msgs[0]?.id
  const long = 'x'.repeat(WORDS_BYTES)
  const refused = await ask<{ line: string }>('POST /tessary/chats/bob/say', { words: long, reply })
  const answer = await ask<View>('POST /tessary/chats/bob/say', { words: 'Thanks', reply })
  assert.deepEqual(
    { line: refused.body.line, quoted: answer.body.msgs.map((message) => message.reply?.words) },
    { line: 'That is too long for one message.', quoted: [undefined, 'Backup done'] },
  )
})

for (const [to, found] of [
  ['@bob', { chat: 'bob', who: 'Bob (@bob)', short: '@bob' }],
  [' Bob ', { chat: 'bob', who: 'Bob (@bob)', short: '@bob' }],
  ['trip', { chat: trip, who: 'Trip, 2 people', short: 'Trip' }],
  [`group: ${trip}`, { chat: trip, who: 'Trip, 2 people', short: 'Trip' }],
  [`group:${left}`, 'You aren’t in that group: a notice goes to a group you are in.'],
  ['family', '2 of your groups are called “family”: name the one you mean as group:<id>.'],
  [
    '@cleo',
    '@cleo isn’t a friend you talk with: a notice goes to a friend in your tessary or a group you are in.',
  ],
] as const) {
  test(`a notice to “${to.slice(0, 12)}”`, async (t) => {
    const { n } = await ada(t)
    if (typeof found === 'string') assert.throws(() => noticeTo(n, to), { message: found })
    else assert.deepEqual(noticeTo(n, to), found)
  })
}

test('an automation’s notice goes once the person has seen it, in the words they leave', async (t) => {
  const { e, n } = await ada(t)
  const press = { label: 'Open', link: 'https://a.example/x' }
  const input = { to: 'bob', title: 'Backup done', text: 'All of it.', press }
  const sending = e.dispatch('tessary.send_notice', input, { origin: 'schedule' })
  await until(() => e.asks.waiting().length > 0)
  const [ask] = e.asks.waiting()
  assert.ok(ask)
  const { title, sub, quote, card } = ask
  e.asks.answer(ask.id, 'send', 'Nearly all of it.')
  const { summary } = await sending
  assert.deepEqual(
    { title, sub, quote, card, summary, sent: messagesOf(n, 'bob').map(({ rec }) => rec.notice) },
    {
      title: 'Send this notice to @bob?',
      sub: 'To Bob (@bob), as a notice from an automated system.',
      quote: { who: 'Its words', text: 'All of it.' },
      card: { element: 'notice', title: 'Backup done', text: 'All of it.', press },
      summary: 'Sent a notice to @bob',
      sent: [{ title: 'Backup done', text: 'Nearly all of it.', press }],
    },
  )
})
