import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ViewItem, ViewStore } from '#packages/engine'
import type { DetailMail, ThreadDetail } from '../gmail/thread.ts'
import { inbox } from './index.ts'

const AT = Date.UTC(2027, 0, 15, 8, 5)

const keptItem = (id: string, more: Partial<ViewItem> = {}): ViewItem => ({
  id,
  service: 'gmail',
  thread: 't1',
  place: 'Inbox',
  at: AT,
  link: '',
  text: id,
  subject: 'Tea',
  kind: 'mail',
  from: { name: 'Grace', email: 'grace@x.org' },
  ...more,
})

const store = (read: unknown, more: Partial<ViewStore> = {}): ViewStore => ({
  story: [keptItem('m1')],
  seen: null,
  read,
  face: (who) => who && `/face/${who}`,
  ...more,
})

const mail = (id: string, more: Partial<DetailMail> = {}): DetailMail => ({
  id,
  at: AT,
  text: id,
  files: [],
  labels: [],
  from: 'Grace <Grace@x.org>',
  ...more,
})

const threadView = (detail: ThreadDetail, more?: Partial<ViewStore>, item = keptItem('m1')) =>
  inbox.view?.(item, store(detail, more)) ?? {}

test('a thread as it is now, with all that the person can do', () => {
  const mails = [
    mail('m1', { labels: ['STARRED', 'Label_1'], to: 'ME@x.org, Bo <bo@x.org>', cc: 'cy@x.org' }),
    mail('m2', { at: AT + 1, labels: ['INBOX'] }),
    mail('m3', { at: AT + 2, labels: ['SENT'], mine: true, from: 'Me <me@x.org>' }),
  ]
  const yours = [
    { id: 'Label_1', name: 'Garden' },
    { id: 'Label_2', name: 'Work' },
  ]
  const pic = '/face/grace@x.org'
  const view = threadView({ me: 'me@x.org', thread: 't1', mails, yours }, { seen: AT })
  assert.deepEqual(view, {
    origin: 'gmail',
    kind: 'thread',
    subject: 'Tea',
    labels: ['Starred', 'Inbox'],
    mails: [
      {
        id: 'm1',
        who: { name: 'Grace', pic },
        address: 'grace@x.org',
        at: AT,
        text: 'm1',
        to: 'me, Bo, cy@x.org',
      },
      {
        id: 'm2',
        who: { name: 'Grace', pic },
        address: 'grace@x.org',
        at: AT + 1,
        text: 'm2',
        fresh: true,
      },
      {
        id: 'm3',
        who: { name: 'Me', pic: '/face/me@x.org', you: true },
        text: 'm3',
        address: 'me@x.org',
        at: AT + 2,
        mine: true,
      },
    ],
    whole: true,
    presses: {
      replyAll: {
        fn: 'gmail.send',
        input: { to: 'Grace <grace@x.org>', subject: '', reply_to: 't1' },
      },
      forward: {
        fn: 'gmail.send',
        input: {
          subject: 'Fwd: Tea',
          quote: [
            '---------- Forwarded message ---------',
            'From: Me <me@x.org>',
            'Date: Fri, 15 Jan 2027 08:05:00 GMT',
            'Subject: Tea',
            'To: ',
            '',
            'm3',
          ].join('\n'),
        },
      },
      archive: {
        fn: 'gmail.change_thread',
        input: { thread: 't1', remove: ['INBOX'] },
        ends: true,
      },
      unread: { fn: 'gmail.change_thread', input: { thread: 't1', add: ['UNREAD'] } },
      label: { fn: 'gmail.change_thread', input: { thread: 't1' } },
    },
    labelChoices: [
      { id: 'Label_1', name: 'Garden', on: true },
      { id: 'Label_2', name: 'Work', on: false },
    ],
  })
})

for (const [why, mails, to] of [
  [
    'the sender and all others of the mail, each once, and never the person',
    [mail('m1', { to: 'me@x.org, "Lee, Bo" <bo@x.org>', cc: 'Bo <BO@x.org>, cy@x.org' })],
    'Grace <grace@x.org>, "Lee, Bo" <bo@x.org>, cy@x.org',
  ],
  [
    'those the person wrote to last, in a thread of their own mails',
    [mail('m1', { mine: true, from: 'me@x.org', to: 'bo@x.org' })],
    'bo@x.org',
  ],
  ['nobody, when the person wrote to themselves', [mail('m1', { from: 'me@x.org' })], undefined],
] as const) {
  test(`an answer to everyone goes to ${why}`, () => {
    const { presses } = threadView({ me: 'Me@x.org', thread: 't1', mails: [...mails] })
    assert.equal(presses?.replyAll?.input.to, to)
    const others = Object.keys(presses ?? {}).filter((press) => press !== 'replyAll')
    assert.deepEqual(others, ['forward', 'unread'], 'no label without the person’s labels')
  })
}

test('a sign-in that can’t change anything is offered no change', () => {
  const mails = [mail('m1', { labels: ['INBOX'] })]
  const { presses } = threadView({ thread: 't1', mails, yours: [], readOnly: true })
  assert.deepEqual(Object.keys(presses ?? {}), ['replyAll', 'forward'])
  const invitation = keptItem('e1', { service: 'calendar', thread: 'e1' })
  assert.equal(inbox.view?.(invitation, store({ readOnly: true }))?.presses, undefined)
})

test('a mail that the person is still writing isn’t forwarded', () => {
  const mails = [mail('m1'), mail('m2', { labels: ['DRAFT'], mine: true })]
  const { presses } = threadView({ thread: 't1', mails })
  assert.match(String(presses?.forward?.input.quote), /\n\nm1$/)
})

test('a thread that can’t be read shows what was kept', () => {
  const story = [keptItem('m1', { fresh: true }), keptItem('m2', { mine: true })]
  const { mails, whole, presses } = inbox.view?.(keptItem('m2'), store(null, { story })) ?? {}
  const who = { name: 'Grace' }
  const common = { address: 'grace@x.org', at: AT }
  assert.deepEqual(
    { mails, whole, presses },
    {
      mails: [
        { ...common, id: 'm1', who, text: 'm1', fresh: true },
        { ...common, id: 'm2', who: { ...who, you: true }, text: 'm2', mine: true },
      ],
      whole: false,
      presses: undefined,
    },
  )
})

test('an invitation with its guests, or as it was kept', () => {
  const item = keptItem('e1', {
    service: 'calendar',
    thread: 'e1',
    text: 'Invites you to “Tea”, today.\n\nBring cake.',
  })
  const event = {
    id: 'e1',
    start: { date: '2027-01-20' },
    end: { dateTime: 'soon' },
    organizer: { email: 'Grace@x.org', displayName: 'Grace' },
    attendees: [
      { email: 'Grace@x.org', responseStatus: 'accepted' },
      { email: 'me@x.org', self: true, responseStatus: 'needsAction' },
    ],
  }
  const grace = { name: 'Grace', pic: '/face/grace@x.org' }
  const presses = { going: { fn: 'calendar.change_answer', input: { event: 'e1' } } }
  const common = { origin: 'calendar', kind: 'invitation', presses }
  assert.deepEqual(inbox.view?.(item, store(event)), {
    ...common,
    title: '(no title)',
    start: new Date(2027, 0, 20).getTime(),
    allDay: true,
    organizer: grace,
    guests: [
      { who: grace, answer: 'yes', organizer: true },
      { who: { name: 'me@x.org', pic: '/face/me@x.org', you: true }, answer: 'waiting' },
    ],
    whole: true,
    mine: 'waiting',
  })
  assert.deepEqual(inbox.view?.(item, store(null)), {
    ...common,
    title: 'Tea',
    words: 'Bring cake.',
    organizer: { name: 'Grace' },
    guests: [],
    whole: false,
  })
  const own = { ...event, organizer: { self: true } }
  assert.equal(inbox.view?.(item, store(own))?.presses, undefined)
})
