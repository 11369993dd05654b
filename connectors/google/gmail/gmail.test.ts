import assert from 'node:assert/strict'
import { join } from 'node:path'
import { test } from 'node:test'
import { whenOf } from '#packages/contracts'
import type { KeptItem } from '#packages/engine'
import { type PlayedMail, playedGoogle } from '../../../tests/fakes/google.ts'
import { NOW, type PlayedService, testConnector } from '../../src/test-connector.ts'

const FOLDER = join(import.meta.dirname, '..')
const MINUTE = 60_000

/** A thread about tea: Grace asks, Ada answers, and has begun to write again. */
const TEA: PlayedMail[] = [
  {
    id: 'm1',
    at: NOW - 3 * MINUTE,
    thread: 't1',
    labels: ['INBOX', 'UNREAD'],
    text: 'Tea at four?',
    headers: { 'Reply-To': 'Tea Club <club@example.com>', 'Message-ID': '<1@x>' },
  },
  {
    id: 'm2',
    at: NOW - 2 * MINUTE,
    thread: 't1',
    labels: ['SENT'],
    text: 'Gladly.',
    headers: {
      From: 'Ada <ada@example.com>',
      To: 'grace@example.com',
      Subject: 'Re: Tea',
      'Message-ID': '<2@x>',
    },
  },
  {
    id: 'm3',
    at: NOW - MINUTE,
    thread: 't1',
    labels: ['DRAFT'],
    text: 'Or at f',
    headers: { From: 'Ada <ada@example.com>', 'Message-ID': '<3@x>' },
  },
]

const set = (t: Parameters<typeof testConnector>[0], mails = TEA, labels = ['Garden', 'TODO']) => {
  const google = playedGoogle({ mails, labels })
  return { google, rig: testConnector(t, FOLDER, { service: google.fetch }) }
}

const rawOf = (body: Record<string, unknown> = {}) =>
  Buffer.from(String(body.raw), 'base64url').toString()

test('what the Inbox reads of a thread, and how it answers', async (t) => {
  const { google, rig } = set(t)
  const { services } = await rig
  const items = await services.items('gmail', undefined, NOW - 3 * MINUTE - 1)
  const common = { account: 'ada', service: 'gmail', kind: 'mail', story: 'thread', thread: 't1' }
  const link = 'https://mail.google.com/mail/?authuser=ada%40example.com#all/t1'
  const grace = { id: 'grace@example.com', email: 'grace@example.com', handle: 'grace@example.com' }
  const ada = { id: 'ada@example.com', email: 'ada@example.com', handle: 'ada@example.com' }
  assert.deepEqual(items, [
    {
      ...common,
      link,
      id: 'm1',
      at: NOW - 3 * MINUTE,
      text: 'Tea at four?',
      subject: 'Tea',
      from: { name: 'Grace Hopper', ...grace },
    },
    {
      ...common,
      link,
      id: 'm2',
      at: NOW - 2 * MINUTE,
      text: 'Gladly.',
      subject: 'Re: Tea',
      from: { name: 'Ada', ...ada },
      mine: true,
    },
  ])

  const item = { id: 'm2', thread: 't1' } as KeptItem
  const first = await services.first('gmail', undefined, item)
  assert.equal(first?.id, 'm1')
  assert.equal(await services.first('gmail', undefined, { ...item, id: 'm1' }), null)
  assert.equal(await services.count('gmail', undefined, 0), 3)
  const owner = await services.owner('gmail', undefined)
  assert.deepEqual(owner, { ...ada, name: 'ada@example.com' })

  await services.send('gmail', undefined, { thread: 't1', text: 'At five.' })
  const { body } = google.sent[0] ?? {}
  assert.equal(body?.threadId, 't1')
  assert.match(rawOf(body), /^To: Tea Club <club@example.com>\r\nSubject: Re: Tea\r\n/)
  assert.match(rawOf(body), /\r\nIn-Reply-To: <1@x>\r\n.*\r\n\r\nAt five\.$/s)
})

test('an answer goes to the mail that it is for, whoever wrote last', async (t) => {
  const eve = { From: 'ann@work.org <eve@x.org>', 'Message-ID': '<4@x>' }
  const last = { id: 'm4', at: NOW, thread: 't1', text: 'No, to me!', headers: eve }
  const { google, rig } = set(t, [...TEA, last])
  const { services } = await rig
  const addressOf = (id: string) =>
    services.answersTo('gmail', undefined, { id, thread: 't1' } as KeptItem)
  const to = (await addressOf('m1')) ?? ''
  assert.deepEqual([to, await addressOf('m4')], ['club@example.com', 'eve@x.org'])
  await services.send('gmail', undefined, { thread: 't1', text: 'At five.', id: 'm1', to })
  const raw = rawOf(google.sent[0]?.body)
  assert.match(raw, /^To: club@example.com\r\n.*\r\nIn-Reply-To: <1@x>\r\n/s)
  await assert.rejects(addressOf('m9'), { status: 403 })
})

test('threads are found by words, by a label, or in the Inbox', async (t) => {
  const { rig } = set(t)
  const { call, requests } = await rig
  for (const [input, query, summary] of [
    [{}, 'in:inbox', 'Found 1 thread in your Inbox'],
    [{ label: 'Starred' }, 'is:starred', 'Found 1 thread in Starred'],
    [{ words: ' tea ', label: 'My plans' }, 'tea label:My-plans', 'Found 1 thread for “tea”'],
  ] as const) {
    const requestsBefore = requests.length
    assert.equal((await call('gmail.search', input)).summary, summary)
    const { searchParams } = new URL(requests[requestsBefore]?.url ?? '')
    assert.equal(searchParams.get('q'), query)
  }
  const { data } = await call('gmail.search')
  assert.deepEqual(data, [
    {
      thread: 't1',
      subject: 'Tea',
      from: 'Ada <ada@example.com>',
      at: NOW - MINUTE,
      messages: 3,
      snippet: '',
      unread: true,
    },
  ])
  const { summary } = await call('gmail.labels')
  assert.equal(summary, '2 labels of your own; your Inbox has 1 unread thread of 3')
})

test('people are found by all the words, whom the mail meets most first', async (t) => {
  const mail = (n: number, From: string, To: string) => ({
    id: `m${n}`,
    at: NOW - n * MINUTE,
    headers: { From, To },
  })
  const { rig } = set(t, [
    mail(1, 'Ann Lee <ann@lee.org>', 'Bob Lee <bob@lee.org>, ada@example.com'),
    mail(2, 'bob@lee.org', 'BOB@lee.org'),
    mail(3, 'Ann Smith <ann@smith.org>', 'Zed Lee <zed@lee.org>'),
  ])
  const { call } = await rig
  const { summary, data } = await call('gmail.people', { words: 'Lee', count: 2 })
  assert.equal(summary, '2 people in your mail for “Lee”, and 1 more')
  assert.deepEqual(data, [
    {
      name: 'Bob Lee',
      email: 'bob@lee.org',
      messages: 3,
      seen: '3 messages',
      last: whenOf(NOW - MINUTE),
    },
    {
      name: 'Ann Lee',
      email: 'ann@lee.org',
      messages: 1,
      seen: '1 message',
      last: whenOf(NOW - MINUTE),
    },
  ])
  const one = await call('gmail.people', { words: 'ann lee' })
  assert.equal(one.summary, '1 person in your mail for “ann lee”')
})

test('labels go by name or id, and a thread tells those it has', async (t) => {
  const { google, rig } = set(t)
  const { call } = await rig
  const change = async (input: object) => {
    const { summary } = await call('gmail.change_thread', { thread: 't1', ...input })
    return { summary, ...google.sent.at(-1)?.body }
  }
  assert.deepEqual(await change({ remove: ['INBOX'], add: ['UNREAD', 'garden'] }), {
    summary: 'Archived the thread',
    addLabelIds: ['UNREAD', 'Label_1'],
    removeLabelIds: ['INBOX'],
  })
  assert.deepEqual(await change({ add: ['TODO', 'Label_7', 'CATEGORY_FORUMS'] }), {
    summary: 'Changed the thread’s labels',
    addLabelIds: ['Label_2', 'Label_7', 'CATEGORY_FORUMS'],
    removeLabelIds: [],
  })
  await assert.rejects(change({}), { status: 400 })
  await assert.rejects(change({ add: ['Nothing'] }), {
    line: 'You have no Gmail label called Nothing.',
  })
})

test('a sign-in that may only read says so when it should change a thread', async (t) => {
  const service: PlayedService = () => new Response('{}', { status: 403 })
  const { call } = await testConnector(t, FOLDER, { service })
  await assert.rejects(call('gmail.change_thread', { thread: 't1', add: ['UNREAD'] }), {
    line: 'Google didn’t allow that: your Google sign-in may read and send mail, not change it (gmail.modify).',
  })
})

test('a mail goes out on its own, or answers the last one of its thread', async (t) => {
  const { google, rig } = set(t)
  const { call } = await rig
  const mail = { to: 'grace@example.com', subject: '', text: 'See below.' }
  const card = await call('gmail.send', { ...mail, subject: 'Fwd: Tea', quote: 'Tea at four?' })
  assert.deepEqual(card.data, { id: 'm-sent', thread: 't-sent' })
  await call('gmail.send', { ...mail, reply_to: 't1' })
  await call('gmail.send', { ...mail, text: '', quote: 'Tea at four?' })
  await assert.rejects(call('gmail.send', { ...mail, text: '' }), { status: 400 })
  const [alone, reply, wordless] = google.sent.map(({ body }) => ({ ...body, raw: rawOf(body) }))
  assert.match(alone?.raw ?? '', /Subject: Fwd: Tea\r\n.*\r\n\r\nSee below\.\n\nTea at four\?$/s)
  assert(!Object.hasOwn(alone ?? {}, 'threadId'))
  assert.match(wordless?.raw ?? '', /\r\n\r\nTea at four\?$/)
  assert.match(reply?.raw ?? '', /Subject: Re: Re: Tea\r\n.*In-Reply-To: <2@x>/s)
  await assert.rejects(call('gmail.send', { ...mail, to: 'a@b.c\nBcc: eve@x.org' }), {
    status: 400,
  })
})

test('what may have gone out isn’t sent again unseen', async (t) => {
  const google = playedGoogle({ mails: TEA })
  const service: PlayedService = (request) =>
    request.method === 'GET' ? google.fetch(request) : new Response('', { status: 500 })
  const { call, services } = await testConnector(t, FOLDER, { service })
  const refused = { status: 502, fix: 'It may be sent. Look in Gmail before sending it again.' }
  const mail = { to: 'grace@example.com', subject: 'Tea', text: 'Yes.' }
  await assert.rejects(call('gmail.send', mail), refused)
  await assert.rejects(services.send('gmail', undefined, { thread: 't1', text: 'Yes.' }), refused)
  await assert.rejects(call('calendar.add', { event: { title: 'Tea', start: 'tomorrow' } }), {
    fix: 'Look in Google Calendar before adding it again.',
  })
})

for (const [what, input, card] of [
  ['a subject', { subject: 'Tea' }, { subject: 'Tea' }],
  ['an answer', { subject: '', reply_to: 't1' }, { subject: 'Re: Tea', thread: 'Tea' }],
  ['a forward', { subject: 'Fwd: Tea', quote: 'Keys' }, { title: 'Fwd: Tea', text: 'Keys' }],
] as const) {
  test(`the person sees all that an agent would send: ${what}`, async (t) => {
    const { google, rig } = set(t)
    const { e } = await rig
    const mail = { to: 'grace@example.com', text: 'See below.', ...input }
    const sending = e.dispatch('gmail.send', mail, { origin: 'chat', agent: 'chat' })
    while (!e.asks.waiting().length) await new Promise(setImmediate)
    const [ask] = e.asks.waiting()
    assert.deepEqual({ text: ask?.quote?.text, card: ask?.card }, { text: 'See below.', card })
    e.asks.answer(ask?.id ?? '', 'no')
    await sending
    assert.equal(google.sent.length, 0)
  })
}
