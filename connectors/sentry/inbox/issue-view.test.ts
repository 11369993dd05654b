import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ViewItem, ViewStore } from '#packages/engine'
import { issueOf } from '../../../tests/fakes/sentry.ts'
import { sentryView } from './issue-view.ts'

const AT = Date.UTC(2026, 0, 5, 12)
const SECONDS = AT / 1000

const KEPT: ViewItem = {
  id: 'issue:12',
  service: 'sentry',
  thread: 'acme#12',
  place: 'web',
  kind: 'message',
  at: AT,
  link: 'https://acme.sentry.io/issues/12/',
  from: { name: 'Sentry' },
  text: 'New in web: No tea. 1 event, 1 person so far.',
  subject: 'WEB-12 No tea',
}

function viewOf(read: unknown, story = [KEPT]) {
  const face = (id: string | undefined) => (id === '3' ? '/people/3' : undefined)
  const store: ViewStore = { story, seen: null, read, face }
  return sentryView(KEPT, store)
}

test('an issue with its latest event', () => {
  const issue = issueOf(12, {
    status: 'ignored',
    substatus: 'archived_until_escalating',
    firstSeen: 'long ago',
    lastSeen: new Date(AT).toISOString(),
    stats: { '14d': [[SECONDS, 4]] },
    assignedTo: { type: 'user', id: '3', name: 'Grace' },
  })
  const frames = [
    null,
    { module: 'http', function: 'serve' },
    {
      filename: 'tea.js',
      lineNo: 7,
      inApp: true,
      context: [
        [6, 'if (pot) {'],
        [7, '  brew(pot)  '],
      ],
    },
  ]
  const crumbs = [
    { timestamp: SECONDS + 0.5, category: 'fetch', data: { method: 'GET', url: '/tea' } },
    { timestamp: AT, type: 'http', data: { url: '/tea', status_code: 500 }, level: 'error' },
    { data: { to: '/pot' }, timestamp: 'soon' },
    null,
  ]
  const event = {
    eventID: 'e1',
    tags: [
      { key: 'release', value: '1.2' },
      { key: 'handled', value: false },
    ],
    entries: [
      {
        type: 'exception',
        data: { values: [{ type: 'Cause' }, { value: 'No tea', stacktrace: { frames } }, null] },
      },
      { type: 'breadcrumbs', data: { values: crumbs } },
    ],
  }
  const members = [
    { user: { id: 3, name: '' }, name: 'Grace' },
    { name: 'invited', user: null },
    { user: { id: '4' } },
  ]
  const { presses, ...view } = viewOf({ org: 'acme', issue, event, members })
  assert.deepEqual(Object.keys(presses ?? {}), ['resolve', 'next', 'assign'])
  assert.deepEqual(presses?.next, {
    fn: 'sentry.change_issue',
    input: { issue: 'WEB-12', org: 'acme', to: 'resolved', next: true },
    ends: true,
  })
  assert.deepEqual(view, {
    origin: 'sentry',
    kind: 'issue',
    short: 'WEB-12',
    project: 'web',
    whole: true,
    back: [],
    title: 'TypeError: no tea',
    value: 'No tea',
    culprit: 'brew(pot)',
    level: 'error',
    status: 'Archived',
    events: 5,
    users: 1,
    lastSeen: AT,
    release: '1.2',
    assigned: { name: 'Grace', pic: '/people/3' },
    byDay: [{ at: AT, n: 4 }],
    event: {
      message: 'No tea',
      frames: [
        { fn: '?', file: 'tea.js', line: 7, mine: true, code: '  brew(pot)' },
        { fn: 'serve', file: 'http', mine: false },
      ],
      crumbs: [
        { at: AT + 500, kind: 'fetch', text: 'GET /tea' },
        { at: AT, kind: 'http', text: '/tea · 500', level: 'error' },
        { kind: 'default', text: ' → /pot' },
      ],
      tags: [
        ['release', '1.2'],
        ['handled', 'false'],
      ],
    },
    people: [
      { id: 'user:3', who: { name: 'Grace', pic: '/people/3' } },
      { id: 'user:4', who: { name: 'someone' } },
    ],
  })
})

test('a resolved issue without a short id is named by its number', () => {
  const issue = issueOf(12, { shortId: null, status: 'resolved' })
  const { presses } = viewOf({ org: 'acme', issue, event: null, members: null })
  const input = { issue: '12', org: 'acme' }
  assert.deepEqual(presses, {
    archive: { fn: 'sentry.change_issue', input: { ...input, to: 'ignored' }, ends: true },
    assign: { fn: 'sentry.change_assignee', input },
  })
})

test('an issue that can’t be read is shown as it was kept', () => {
  const at = AT + 60_000
  const text =
    'Came back after it was resolved in web: 3 events, 2 people lost. 1200 events, 31 people so far.'
  const back = { ...KEPT, id: 'issue:12:back@2026-01-05', at, text }
  assert.deepEqual(viewOf(null, [KEPT, back]), {
    origin: 'sentry',
    kind: 'issue',
    short: 'WEB-12',
    project: 'web',
    title: 'No tea',
    level: '',
    status: 'Regressed',
    events: 1200,
    users: 31,
    firstSeen: AT,
    lastSeen: at,
    byDay: null,
    event: null,
    back: [at],
    whole: false,
  })
})
