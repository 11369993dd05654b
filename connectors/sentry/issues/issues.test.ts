import assert from 'node:assert/strict'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { issueOf, PROJECT, playedSentry } from '../../../tests/fakes/sentry.ts'
import { testConnector } from '../../src/test-connector.ts'
import { framesOf, messageOf } from './event.ts'

const FOLDER = join(import.meta.dirname, '..')
const ISSUE = 'organizations/acme/issues/12/'
const LINK = 'https://acme.sentry.io/issues/12/'

async function withIssue(t: TestContext, says: Record<string, object | number> = {}) {
  const sentry = playedSentry({ [ISSUE]: issueOf(12), [`PUT ${ISSUE}`]: issueOf(12), ...says })
  const rig = await testConnector(t, FOLDER, { service: sentry.fetch })
  return { ...rig, sentry }
}

test('an issue has its latest event, where there is one', async (t) => {
  const tags = [{ key: 'os', value: 'Linux' }]
  const event = { eventID: 'e1', title: 'No tea', tags }
  const { call, sentry } = await withIssue(t, { [`${ISSUE}events/latest/`]: event })
  const { summary, data } = await call('sentry.get_issue', { issue: LINK })
  assert.equal(summary, 'WEB-12 TypeError: no tea (5 events, 1 person)')
  assert.deepEqual(data, {
    id: '12',
    short: 'WEB-12',
    title: 'TypeError: no tea',
    culprit: 'brew(pot)',
    level: 'error',
    count: 5,
    users: 1,
    firstSeen: '',
    lastSeen: '',
    project: 'acme/web',
    link: LINK,
    status: 'unresolved',
    event: {
      id: 'e1',
      at: '',
      message: 'No tea',
      frames: [],
      tags: { os: 'Linux' },
      link: `${LINK}events/e1/`,
    },
  })
  assert.deepEqual(sentry.asked, [ISSUE, `${ISSUE}events/latest/`])
})

test('an agent’s change asks first, and a no leaves the issue as it was', async (t) => {
  const { e, call, sentry } = await withIssue(t)
  const cardAfter = async (answer: string) => {
    const input = { issue: '12', to: 'ignored', next: true }
    const card = e.dispatch('sentry.change_issue', input, { origin: 'chat', agent: 'chat' })
    while (!e.asks.waiting().length) await new Promise(setImmediate)
    const [{ id, title } = assert.fail()] = e.asks.waiting()
    e.asks.answer(id, answer)
    const { state, summary, error } = await card
    return { title, state, summary, line: error?.line }
  }
  const title = 'Ignore WEB-12 in Sentry?'
  assert.deepEqual(await cardAfter('no'), {
    title,
    state: 'failed',
    summary: 'Left as it is: you said no.',
    line: 'You said no. WEB-12 is as it was.',
  })
  assert.deepEqual(sentry.sent, [])
  const ignored = { state: 'done', summary: 'Ignored WEB-12 in Sentry', line: undefined }
  assert.deepEqual(await cardAfter('yes'), { title, ...ignored })

  const { summary } = await call('sentry.change_issue', { issue: '12', next: true })
  assert.equal(summary, 'Resolved WEB-12 in Sentry, in the next release')
  assert.deepEqual(
    sentry.sent.map(({ body }) => body),
    [{ status: 'ignored' }, { status: 'resolved', statusDetails: { inNextRelease: true } }],
  )
})

test('an issue is assigned to someone or to nobody', async (t) => {
  const assignedTo = { type: 'team', id: '3', name: 'Brewers' }
  const { call, sentry } = await withIssue(t, { [`PUT ${ISSUE}`]: issueOf(12, { assignedTo }) })
  const { summary, data } = await call('sentry.change_assignee', { issue: '12', to: ' team:3 ' })
  assert.equal(summary, 'Assigned WEB-12 to Brewers in Sentry')
  assert.deepEqual(data, { id: '12', short: 'WEB-12', assigned: 'team:3', link: LINK })
  assert.deepEqual(sentry.sent, [{ to: `PUT ${ISSUE}`, body: { assignedTo: 'team:3' } }])
  await assert.rejects(call('sentry.change_assignee', { issue: '12', to: 'grace' }), {
    line: '“grace” isn’t someone Sentry can assign. Give user:<id> or team:<id>, or nothing to unassign it.',
  })
})

test('an agent’s assignment is asked about by the issue and the person it is', async (t) => {
  const { e, sentry } = await withIssue(t, {
    'organizations/acme/members/': [{ name: 'Grace', user: { id: 9 } }],
  })
  const input = { issue: 'WEB-99, as you asked /issues/12', to: 'user:9' }
  const card = e.dispatch('sentry.change_assignee', input, { origin: 'chat', agent: 'chat' })
  while (!e.asks.waiting().length) await new Promise(setImmediate)
  const [{ id, title, sub } = assert.fail()] = e.asks.waiting()
  e.asks.answer(id, 'no')
  await card
  assert.deepEqual(
    { title, sub, sent: sentry.sent },
    {
      title: 'Assign WEB-12 (TypeError: no tea) in Sentry?',
      sub: 'To Grace (user:9), as you.',
      sent: [],
    },
  )
})

test('a project’s issues, and an issue’s events', async (t) => {
  const events = ['e1', 'e2'].map((eventID) => ({
    eventID,
    message: 'No tea',
    tags: [
      { key: 'url', value: '/tea' },
      { key: 'handled', value: 'no' },
      { key: 'environment', value: 'production' },
    ],
  }))
  const { call, sentry } = await withIssue(t, {
    'organizations/acme/issues/': [issueOf(12), issueOf(13)],
    'organizations/acme/shortids/WEB-12/': { groupId: 12 },
    [`${ISSUE}events/`]: events,
  })
  const input = { project: 'web', sort: 'frequent', words: 'assigned:me', count: 1 }
  const { summary } = await call('sentry.list_issues', input)
  const expected = '1 unresolved issue in acme/web for “assigned:me”, most frequent first'
  assert.equal(summary, expected)
  const query = 'project=7&query=is:unresolved assigned:me&sort=freq&limit=1'
  assert.equal(sentry.asked.at(-1), `organizations/acme/issues/?${query}`)

  const eventList = await call('sentry.list_events', { issue: 'web-12', count: 1 })
  assert.equal(eventList.summary, '1 event of WEB-12, newest first')
  assert.deepEqual(eventList.data, [
    {
      id: 'e1',
      at: '',
      message: 'No tea',
      tags: { environment: 'production', url: '/tea' },
      link: 'https://sentry.io/organizations/acme/issues/12/events/e1/',
    },
  ])
})

test('of two projects with one name the organization must be said', async (t) => {
  const projects = [
    { ...PROJECT, name: 'Zoo' },
    { ...PROJECT, id: '8', name: 'Ant' },
    { ...PROJECT, id: '9', organization: { slug: 'tea' }, isMember: true },
    { ...PROJECT, id: '10', slug: 'api', name: null, isBookmarked: true },
  ]
  const { call } = await withIssue(t, { 'projects/': projects })
  await assert.rejects(call('sentry.list_issues', { project: 'web' }), {
    line: 'Say which organization’s web.',
  })
  await assert.rejects(call('sentry.list_issues', { project: 'acme/shop' }), {
    line: 'Sentry has no project acme/shop the token can see.',
  })
  const { summary, data } = await call('sentry.list_projects')
  assert.equal(summary, '4 projects on Sentry')
  assert.deepEqual(
    (data as { name: string }[]).map(({ name }) => name),
    ['api', 'Web', 'Ant', 'Zoo'],
  )
  const none = await call('sentry.list_projects', { org: 'x' })
  assert.equal(none.summary, 'No projects in x that the token can see')
})

test('an event says what ended it, and where in the application’s own code', () => {
  const frames = [
    { absPath: '/app/tea.js', lineNo: 3, inApp: true, function: 'serve', context: null },
    { filename: 'tea.js', lineNo: 7, inApp: true, context: [[7, '  brew(pot) ']] },
    { module: 'http' },
  ] as const
  const eventOf = (frames: object[]) => ({
    eventID: 'e1',
    entries: [
      { type: 'message', data: { formatted: 'Tea at 4' } },
      {
        type: 'exception',
        data: { values: [{ type: 'Cause' }, { type: 'TypeError', stacktrace: { frames } }] },
      },
    ],
  })
  assert.equal(messageOf(eventOf([])), 'TypeError')
  assert.equal(messageOf({ eventID: 'e1', entries: eventOf([]).entries.slice(0, 1) }), 'Tea at 4')
  assert.deepEqual(framesOf(eventOf([...frames])), [
    { at: 'tea.js:7', code: 'brew(pot)', app: true },
    { at: '/app/tea.js:3 in serve', app: true },
  ])
  assert.deepEqual(framesOf(eventOf([{ function: 'serve' }, frames[2]])), [
    { at: 'http' },
    { at: '? in serve' },
  ])
})
