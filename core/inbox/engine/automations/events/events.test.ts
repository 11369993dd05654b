import assert from 'node:assert/strict'
import { test } from 'node:test'
import { messageOf, startInbox } from '../../test-inbox.ts'
import type { InboxItem } from '../../types.ts'
import { eventItem } from './event-fields.ts'
import { eventLines } from './event-lines.ts'
import { eventLine, whenWords } from './event-words.ts'
import { matches, mayMatch } from './filters.ts'
import { toldByRead } from './origin-read.ts'
import { eventsOf } from './raised-events.ts'
import { EVENTS, listening } from './test-events.ts'

test('which events a message raises', async (t) => {
  const { within, inbox } = await startInbox(t)
  const pull = { service: 'github', thread: 'acme/web#12', story: 'pull', kind: 'pull' }
  const issue = { service: 'sentry', thread: 'acme#7', story: 'issue', kind: 'issue' }
  const raises: [Partial<InboxItem>, string[], string][] = [
    [{ service: 'whatsapp', kind: 'mention' }, ['whatsapp.message'], 'a mention is a message'],
    [{ service: 'whatsapp', mine: true }, [], 'the person’s own is none'],
    [{ service: 'gmail', kind: 'mail' }, ['gmail.mail'], 'a word of its own'],
    [{ ...pull, at: 1 }, ['github.pull_request.opened'], 'a story’s first message opens it'],
    [{ ...pull, at: 2 }, [], 'a notification about a pull request is no comment'],
    [{ ...pull, at: 3, ref: 'comment:9', kind: 'mention' }, ['github.comment'], 'a comment is'],
    [{ ...issue, at: 1 }, ['sentry.issue.new'], 'the first of an issue'],
    [{ ...issue, at: 2 }, ['sentry.issue.regressed'], 'any other verb is a later message'],
    [{ service: 'github', facts: {} }, ['maybe github.issue.labeled'], 'only a read can tell'],
  ]
  within(() => {
    const items = raises.map(([item]) => inbox.items.put(messageOf(item)))
    for (const [at, [, wanted, why]] of raises.entries()) {
      const { sure, maybe } = eventsOf(items[at] as InboxItem, EVENTS)
      assert.deepEqual([...sure, ...maybe.map((key) => `maybe ${key}`)], wanted, why)
    }
  })
})

test('filters of a when, before and after a read of the origin', async (t) => {
  const { within } = await startInbox(t)
  const chat = messageOf({ service: 'whatsapp', place: 'Support' })
  const mail = messageOf({ service: 'gmail', kind: 'mail', ref: 'm1' })
  const labelled = messageOf({ service: 'github', facts: {} })
  const inMail = (labels: string[]) => ({
    mails: [{ id: 'm0' }, { id: 'm1', labels }],
    yours: [
      { id: 'Label_1', name: 'Trips' },
      { id: 'Label_12', name: 'Receipts' },
    ],
  })
  const rows = [
    [listening('whatsapp.message', { in: '#support' }), chat, undefined, true, true],
    [listening('whatsapp.message', { in: 'sales' }), chat, undefined, false, false],
    [listening('gmail.mail', { in: 'inbox' }), mail, undefined, true, false],
    [listening('gmail.mail', { in: 'inbox' }), mail, inMail(['INBOX']), true, true],
    [listening('gmail.mail', { in: 'inbox' }), mail, inMail(['SPAM']), true, false],
    [listening('gmail.mail', { in: 'Receipts' }), mail, inMail(['Label_12']), true, true],
    [listening('gmail.mail', { in: 'Trips' }), mail, inMail(['Label_12']), true, false],
    [listening('github.issue.labeled', { label: 'bug' }), labelled, undefined, true, false],
    [listening('github.issue.labeled'), labelled, null, true, false],
    [
      listening('github.issue.labeled', { label: 'bug' }),
      labelled,
      { labels: ['bug'] },
      true,
      true,
    ],
    [listening('github.issue.labeled', { label: 'bug' }), labelled, { labels: [] }, true, false],
  ] as const
  within(() => {
    for (const [listened, item, read, may, does] of rows) {
      const outcome = { may: mayMatch(listened, item), does: matches(listened, item, read) }
      assert.deepEqual(outcome, { may, does }, JSON.stringify([listened.when, read]))
    }
    const byRead = ([listened, item]: (typeof rows)[number]) =>
      toldByRead(listened.event, Object.keys(listened.when.filters), item)
    assert.deepEqual(rows.map(byRead), [false, false, ...Array(9).fill(true)])
  })
})

test('a message as a program reads it for an event', async (t) => {
  const { within, inbox } = await startInbox(t)
  within(() => {
    const issue = { service: 'sentry', story: 'issue', thread: 'acme#7' }
    inbox.items.put(messageOf({ ...issue, at: 1, subject: 'WEB-7 It broke' }))
    const again = inbox.items.put(messageOf({ ...issue, at: 2 }))
    const read = { issue: { level: 'error' }, event: { tags: [{ key: 'environment' }] } }
    const item = (key: string, row: InboxItem, read?: unknown) =>
      eventItem(row, listening(key).event, read)

    assert.deepEqual(item('sentry.issue.regressed', again, read), {
      title: 'It broke',
      number: '7',
      level: 'error',
    })
    const pull = messageOf({ service: 'github', thread: 'acme/web#12', subject: '#12 Faster' })
    assert.deepEqual(item('github.pull_request.opened', pull), { title: 'Faster', number: 12 })
    const mail = messageOf({ service: 'gmail', ref: 'm1', from: { name: 'Ann', pic: 'x' } })
    assert.deepEqual(item('gmail.mail', mail, { mails: [{ id: 'm1', to: 'bo@acme.test' }] }), {
      subject: null,
      from: { name: 'Ann' },
      to: 'bo@acme.test',
    })
  })
})

test('events and whens in words', () => {
  const whens = [
    listening('gmail.mail', { in: 'INBOX' }),
    listening('sentry.issue.regressed', { environment: 'production' }),
  ].map(({ when }) => when)
  assert.equal(
    whenWords([...whens, { origin: 'x', kind: 'y', filters: { you: 'true' } }], EVENTS),
    'A new mail, in INBOX, or an issue back, environment production, or x.y, you: yes',
  )
  assert.equal(whenWords([], EVENTS), 'Not said yet')
  assert.equal(
    eventLine('gmail.mail', {
      ...listening('gmail.mail').event,
      filters: {},
      shapes: { from: '{name, email}' },
    }),
    'gmail.mail (a new mail): filters none; fields subject, from {name, email}, to',
  )
})

test('what the events of one story share is said once', () => {
  const labels = ['opened', 'closed', 'labeled'].map((verb) => {
    const key = `github.issue.${verb}`
    const event = listening('github.issue.labeled').event
    const fields = { title: 'text', ...(verb === 'labeled' && { label: 'text' }) }
    const filters =
      verb === 'labeled' ? { in: 'a repository', label: 'a name' } : { in: 'a repository' }
    return [key, { ...event, words: `an issue ${verb}`, fields, filters }] as const
  })
  assert.deepEqual(
    eventLines({ ...Object.fromEntries(labels), 'x.y': listening('gmail.mail').event }),
    [
      'github.issue.* (each of the 3 below): filters in (a repository); fields title',
      'github.issue.opened (an issue opened)',
      'github.issue.closed (an issue closed)',
      'github.issue.labeled (an issue labeled): also filters label (a name); also fields label',
      'x.y (a new mail): filters in (a label, as INBOX); fields subject, from, to',
    ],
  )
})
