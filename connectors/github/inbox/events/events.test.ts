import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { GitHubEvent, GitHubPull } from '../../client/types.ts'
import type { Detail } from '../../conversations/detail.ts'
import { reasonText } from '../../notifications/reasons.ts'
import type { EventItem } from './event-item.ts'
import { events } from './index.ts'

const AT = Date.UTC(2027, 0, 15, 8)
const ada = { id: 'ada', name: 'Ada' }

const itemOf = (more: Partial<EventItem>): EventItem => ({
  ref: 'notification:1',
  thread: 'acme/web#7',
  subject: '#7 Tea',
  kind: 'message',
  at: AT,
  text: '',
  from: { name: 'grace', id: 'grace' },
  opens: false,
  after: AT - 60_000,
  ...more,
})

const happening = (event: string, minutes: number, more: GitHubEvent = {}): GitHubEvent => ({
  event,
  created_at: new Date(AT + minutes * 60_000).toISOString(),
  actor: { login: 'bo' },
  ...more,
})

function readOf(kind: 'pull' | 'issue', subject: GitHubPull, timeline: GitHubEvent[] = []) {
  const nothing = { labels: null, assignable: null, files: null, checks: null, repository: null }
  const common = { repo: 'acme/web', number: 7, me: 'ada', timeline, ...nothing }
  return { ...common, kind, subject } as Detail
}

function raised(kind: string, item: Partial<EventItem>, read?: Detail | null) {
  const fields = itemOf(item) as unknown as Record<string, unknown>
  return events[`github.${kind}`]?.raises?.(fields, ada, read) as
    | (Record<string, unknown> & { $filters: Record<string, unknown> })
    | undefined
}

const asks = { story: 'pull', text: reasonText('review_requested') }
const [bo, you] = [{ login: 'bo' }, { login: 'Ada' }]

for (const [why, item, read, isYou] of [
  ['of the person', asks, readOf('pull', { requested_reviewers: [bo, you] }), true],
  ['of someone else', asks, readOf('pull', { requested_reviewers: [bo] }), false],
  ['of a team', asks, readOf('pull', { requested_reviewers: [], requested_teams: [{}] }), false],
  ['of nobody who is named', asks, readOf('pull', { requested_reviewers: [] }), true],
  ['as far as kept', { ...asks, people: [{ name: 'grace' }, ada] }, undefined, true],
  ['of a merged pull request', asks, readOf('pull', { merged: true }), undefined],
  [
    'in a stranger’s comment alone',
    { ...asks, ref: 'comment:1' },
    readOf('pull', { requested_reviewers: [] }),
    undefined,
  ],
  ['by another reason', { ...asks, text: reasonText('author') }, undefined, undefined],
] as const) {
  test(`a review asked ${why}: ${isYou}`, () => {
    const event = raised('pull_request.review_requested', item as Partial<EventItem>, read)
    assert.equal(event?.$filters.you, isYou)
  })
}

test('labels put on an issue since the message before', () => {
  const label = (name: string, minutes: number) =>
    happening('labeled', minutes, { label: { name } })
  const timeline = [label('old', -2), label('bug', -0.5), label('tea', 0), label('later', 1)]
  const read = readOf('issue', { labels: [{ name: 'bug' }] }, timeline)
  const event = raised('issue.labeled', { story: 'issue' }, read)
  assert.deepEqual(
    { label: event?.label, labels: event?.labels, filter: event?.$filters.label, by: event?.by },
    {
      label: 'tea',
      labels: ['bug'],
      filter: ['bug', 'tea'],
      by: { id: 'bo', name: 'bo', handle: '@bo' },
    },
  )
  assert.deepEqual(raised('issue.labeled', { story: 'issue' }), {}, 'only a read can tell')
  assert.equal(raised('issue.labeled', { story: 'issue' }, readOf('issue', {})), undefined)
  assert.equal(raised('issue.labeled', { story: 'pull' }), undefined)
})

const assignment = { story: 'issue', text: reasonText('assign') }
const fullPage = Array.from({ length: 100 }, () => happening('labeled', -5))

for (const [why, item, read, assignee] of [
  [
    'the person before others',
    { story: 'issue' },
    readOf('issue', {}, [
      happening('assigned', 0, { assignee: you }),
      happening('assigned', 0, { assignee: bo }),
    ]),
    { name: 'Ada', login: 'Ada', you: true },
  ],
  [
    'someone else',
    { story: 'issue' },
    readOf('issue', {}, [happening('assigned', 0, { assignee: bo })]),
    { name: 'bo', login: 'bo' },
  ],
  [
    'the person, by its reason, when it happened beyond the page read',
    assignment,
    readOf('issue', {}, fullPage),
    { name: 'Ada', login: 'ada', you: true },
  ],
  ['nobody', assignment, readOf('issue', {}), undefined],
] as const) {
  test(`an issue assigned to ${why}`, () => {
    assert.deepEqual(raised('issue.assigned', item, read)?.assignee, assignee)
  })
}

test('without a read an assignment may be in any later message', () => {
  assert.deepEqual(raised('issue.assigned', { story: 'issue' }), {})
  assert.equal(raised('issue.assigned', { story: 'issue', opens: true }), undefined)
  assert.deepEqual(raised('issue.assigned', { ...assignment, opens: true }), {})
})
