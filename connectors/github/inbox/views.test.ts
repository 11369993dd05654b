import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ViewItem, ViewStore } from '#packages/engine'
import type { GitHubEvent, GitHubIssue, GitHubPull } from '../client/types.ts'
import type { IssueDetail, PullDetail } from '../conversations/detail.ts'
import { eventWords } from './event-words.ts'
import { inbox } from './index.ts'

const AT = Date.UTC(2027, 0, 15, 8)
const time = (minutes: number) => new Date(AT + minutes * 60_000).toISOString()
const at = (minutes: number) => AT + minutes * 60_000

const keptItem = (id: string, more: Partial<ViewItem> = {}): ViewItem => ({
  id,
  service: 'github',
  thread: 'acme/web#7',
  place: 'acme/web',
  at: AT,
  text: id,
  subject: '#7 Tea',
  kind: 'comment',
  from: { name: 'grace', handle: '@grace' },
  link: 'https://github.com/acme/web/pull/7',
  ...more,
})

const COMMON = {
  repo: 'acme/web',
  number: 7,
  me: 'ada',
  timeline: [],
  labels: null,
  assignable: null,
  files: null,
  checks: null,
  repository: null,
}
const SUBJECT = { title: 'Tea', state: 'open', user: { login: 'grace' }, created_at: time(0) }

const pull = (subject: GitHubPull = {}, more: Partial<PullDetail> = {}): PullDetail => ({
  ...COMMON,
  kind: 'pull',
  subject: { ...SUBJECT, ...subject },
  ...more,
})
const issue = (subject: GitHubIssue = {}, more: Partial<IssueDetail> = {}): IssueDetail => ({
  ...COMMON,
  kind: 'issue',
  subject: { ...SUBJECT, ...subject },
  ...more,
})

function drawn(read: unknown, more: Partial<ViewStore> = {}) {
  const store = { story: [keptItem('comment:1')], seen: null, read, face: () => undefined, ...more }
  return inbox.view?.(store.story.at(-1) as ViewItem, store) ?? {}
}

const commit = (name: string, minutes: number, sha: string): GitHubEvent => ({
  event: 'committed',
  sha,
  author: { name, date: time(minutes) },
})

test('a pull request as it is now', () => {
  const view = drawn(
    pull(
      {
        requested_reviewers: [{ login: 'bo' }],
        labels: [{ name: 'bug' }, ''],
        head: { ref: 'tea' },
      },
      {
        timeline: [
          { event: 'reviewed', id: 1, user: { login: 'Bo' }, state: 'approved', body: '' },
          { event: 'reviewed', id: 2, user: { login: 'cy' }, state: 'commented', body: '' },
          {
            event: 'reviewed',
            id: 3,
            user: { login: 'cy' },
            state: 'changes_requested',
            body: 'No',
          },
        ],
        files: [{ filename: 'a b.ts', status: 'added', additions: 1, patch: '@@ -0,0 +1 @@\n+x' }],
        checks: [
          { name: 'test', status: 'completed', conclusion: 'success' },
          { name: 'lint', status: 'in_progress', output: { title: 'Half' } },
        ],
        repository: { allow_merge_commit: false },
        labels: [{ name: 'bug' }, { name: 'tea' }],
      },
    ),
  )
  const { reviewers, entries, files, checks, merges, labels, head, choices } = view
  assert.deepEqual(
    { reviewers, files, checks, merges, labels, head, choices },
    {
      reviewers: [
        { name: 'bo', state: 'asked' },
        { name: 'cy', state: 'changes' },
      ],
      files: [
        {
          path: 'a b.ts',
          status: 'added',
          added: 1,
          removed: 0,
          diff: {
            path: 'a b.ts',
            kind: 'new',
            added: 1,
            removed: 0,
            hunks: [{ a: 1, b: 1, lines: ['+x'] }],
          },
        },
      ],
      checks: [
        { name: 'test', state: 'passed' },
        { name: 'lint', state: 'running', said: 'Half' },
      ],
      merges: ['squash', 'rebase'],
      labels: ['bug'],
      head: 'tea',
      choices: {
        labels: [
          { name: 'bug', on: true },
          { name: 'tea', on: false },
        ],
        people: [],
      },
    },
  )
  const reviews = (entries as { state: string; text?: string }[]).map(({ state, text }) => [
    state,
    text,
  ])
  assert.deepEqual(reviews, [
    ['approved', undefined],
    ['changes', 'No'],
  ])
})

test('what is pushed while the person reads is neither hidden nor merged', () => {
  const filename = 'a\n+++ b/README.md'
  const head = { ref: 'tea', sha: 'a1b2c3d4' }
  const { files, presses = {} } = drawn(
    pull({ head }, { files: [{ filename, status: 'modified', patch: '@@ -1 +1,2 @@\n x\n+y' }] }),
  )
  const [{ diff } = { diff: {} }] = files as { diff: object }[]
  assert.deepEqual(diff, {
    path: filename,
    kind: 'changed',
    added: 0,
    removed: 0,
    hunks: [{ a: 1, b: 1, lines: [' x', '+y'] }],
  })
  const commits = Object.entries(presses).map(([name, { input }]) => [name, input?.commit])
  assert.deepEqual(Object.fromEntries(commits), {
    approve: head.sha,
    changes: head.sha,
    merge: head.sha,
    close: undefined,
  })
})

test('commits in a row are one entry; what came since the last visit is new', () => {
  const timeline: GitHubEvent[] = [
    { event: 'commented', id: 1, user: { login: 'grace' }, created_at: time(1), body: 'Hi' },
    ...[commit('Grace', 2, '1111111a'), commit('Grace', 3, '2222222b')],
    ...[commit('Grace', 4, '3333333c'), commit('Bo', 5, '4444444d')],
    { event: 'subscribed', id: 5, created_at: time(6) },
    { event: 'closed', id: 6, actor: { login: 'ada' }, created_at: time(7) },
  ]
  const rowsOf = (more: Partial<ViewStore>) => {
    const { entries } = drawn(pull({}, { timeline }), more)
    const rows = entries as { words?: string; sha?: string; at: number; fresh?: true }[]
    return rows.map(({ words = 'said', sha = '', at, fresh }) =>
      [words, sha, (at - AT) / 60_000, fresh ? 'new' : ''].join(' ').replace(/\s+/g, ' ').trim(),
    )
  }
  assert.deepEqual(rowsOf({ seen: at(4) }), [
    ...['said 1', 'pushed 3 commits 3333333 4', 'pushed 1 commit 4444444 5 new', 'closed this 7'],
  ])
  const story = [keptItem('comment:1', { at: at(1), fresh: true })]
  assert.deepEqual(rowsOf({ story }), [
    ...['said 1 new', 'pushed 3 commits 3333333 4 new', 'pushed 1 commit 4444444 5 new'],
    'closed this 7',
  ])
})

test('a new comment shows although the conversation has more than GitHub tells at once', () => {
  const comment = (id: number) => ({
    event: 'commented',
    id,
    user: { login: 'grace' },
    created_at: time(id),
    body: 'Hi',
  })
  const timeline = Array.from({ length: 100 }, (_, n) => comment(n))
  const story = [keptItem('comment:99', { at: at(99) }), keptItem('comment:250', { at: at(250) })]
  const { entries } = drawn(pull({}, { timeline }), { story })
  const ids = (entries as { id: string }[]).map(({ id }) => id)
  assert.deepEqual(ids.slice(98), ['comment:98', 'comment:99', 'comment:250'])
})

const CHOICES = { labels: [], assignable: [] }

for (const [what, read, presses] of [
  ['an open pull request', pull(), 'approve changes merge close'],
  ['a draft', pull({ draft: true }, CHOICES), 'approve changes close label assign'],
  ['the person’s own', pull({ user: { login: 'Ada' } }), 'merge close'],
  [
    'one in a repository they can’t push to',
    pull({}, { repository: { permissions: { push: false } } }),
    'approve changes close',
  ],
  ['a merged one', pull({ merged: true, state: 'closed' }, CHOICES), ''],
  ['an open issue', issue(), 'close'],
  ['a closed issue', issue({ state: 'closed' }, CHOICES), 'reopen label assign'],
  ['a closed issue without anything to pick', issue({ state: 'closed' }), 'reopen'],
  ['what was kept alone', null, ''],
] as const) {
  test(`${what} offers: ${presses || 'nothing'}`, () => {
    assert.equal(Object.keys(drawn(read).presses ?? {}).join(' '), presses)
  })
}

test('an issue with its milestone and the pull requests that mention it', () => {
  const mention = (number: number, more: object) => ({
    event: 'cross-referenced',
    source: { issue: { number, title: 'Fix', state: 'closed', ...more } },
  })
  const read = issue(
    {
      state: 'closed',
      state_reason: 'not_planned',
      milestone: { title: 'May', open_issues: 1, closed_issues: 2, due_on: time(0) },
    },
    {
      timeline: [
        mention(8, { pull_request: { merged_at: time(0) } }),
        mention(8, { pull_request: { merged_at: time(0) } }),
        mention(9, {}),
      ],
    },
  )
  const { closedAs, milestone, linked } = drawn(read)
  assert.deepEqual(
    { closedAs, milestone, linked },
    {
      closedAs: 'not planned',
      milestone: { name: 'May', open: 1, closed: 2, due: AT },
      linked: [{ number: 8, title: 'Fix', state: 'merged' }],
    },
  )
  assert.equal(drawn(issue({ state: 'closed' })).closedAs, undefined)
})

test('without a read a conversation shows what was kept of it', () => {
  const story = [
    keptItem('issue:acme/web#7', { story: 'issue', text: 'Cold tea' }),
    keptItem('comment:1', { story: 'issue', mine: true, from: { name: 'Ada', handle: '@ada' } }),
    keptItem('notification:1', {
      story: 'issue',
      text: 'You were assigned.',
      from: { name: 'GitHub' },
    }),
  ]
  assert.deepEqual(drawn(null, { story }), {
    origin: 'github',
    kind: 'issue',
    repo: 'acme/web',
    number: 7,
    title: 'Tea',
    author: { name: 'grace' },
    labels: [],
    assignees: [],
    body: 'Cold tea',
    opened: AT,
    entries: [
      {
        id: 'comment:1',
        kind: 'comment',
        who: { name: 'ada', you: true },
        at: AT,
        text: 'comment:1',
      },
      {
        id: 'notification:1',
        kind: 'event',
        who: { name: 'GitHub' },
        at: AT,
        words: 'You were assigned.',
      },
    ],
    whole: false,
    state: 'open',
    linked: [],
  })
})

const ada = { login: 'Ada' }
for (const [happened, words] of [
  [{ event: 'assigned', actor: ada, assignee: ada }, 'self-assigned this'],
  [{ event: 'assigned', assignee: ada }, 'assigned you'],
  [{ event: 'unassigned' }, 'unassigned someone'],
  [{ event: 'review_requested', requested_reviewer: ada }, 'asked for your review'],
  [{ event: 'review_requested', requested_team: { name: 'Web' } }, 'asked Web for a review'],
  [{ event: 'cross-referenced', source: {} }, undefined],
  [{ event: 'constructor' }, undefined],
] as const) {
  test(`${JSON.stringify(happened)} reads “${words}”`, () => {
    assert.equal(eventWords(happened, 'ada'), words)
  })
}
