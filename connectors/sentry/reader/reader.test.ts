import assert from 'node:assert/strict'
import { join } from 'node:path'
import { test } from 'node:test'
import { issueOf, PROJECT, playedSentry } from '../../../tests/fakes/sentry.ts'
import { NOW, testConnector } from '../../src/test-connector.ts'

const FOLDER = join(import.meta.dirname, '..')
const MINUTE = 60_000
const SINCE = NOW - 60 * MINUTE

/** Some minutes before the look begins, as Sentry writes it. */
const before = (minutes: number) => new Date(SINCE - minutes * MINUTE).toISOString()
const after = (minutes: number) => before(-minutes)

const GRACE = { id: 3, name: ' ', username: 'grace', email: 'grace@example.com' }

function returned(id: number, ...backs: string[]) {
  const firstSeen = before(2 * 24 * 60)
  const activity = [
    ...backs.map((dateCreated) => ({ type: 'set_regression', dateCreated })),
    { type: 'note', dateCreated: before(1), user: GRACE },
  ]
  const issue = issueOf(id, { firstSeen, substatus: 'regressed' })
  return { issue, whole: { ...issue, activity } }
}

test('a look has what is new and what came back, each story from its beginning', async (t) => {
  const twice = returned(2, after(5), after(9))
  const returning = returned(3, before(0))
  const sentry = playedSentry({
    'organizations/acme/issues/': [
      issueOf(1, { firstSeen: after(7) }),
      // Its phone was offline when it crashed.
      issueOf(4, { firstSeen: before(60) }),
      twice.issue,
      returning.issue,
    ],
    'organizations/acme/issues/2/': twice.whole,
    'organizations/acme/issues/3/': returning.whole,
  })
  const { services } = await testConnector(t, FOLDER, { service: sentry.fetch })
  const items = await services.items('sentry', undefined, SINCE)
  assert.deepEqual(
    items.map(({ id, from }) => `${id} ${from.name}`),
    ['issue:2 grace', 'issue:4 Sentry', 'issue:1 Sentry', `issue:2:back@${after(9)} grace`],
  )
  const { thread, subject, place, text } = items.at(-1) ?? assert.fail()
  assert.deepEqual(
    { thread, subject, place, text },
    {
      thread: 'acme#2',
      subject: 'WEB-2 TypeError: no tea',
      place: 'web',
      text: 'Came back after it was resolved in web: TypeError: no tea. In brew(pot). 5 events, 1 person so far.',
    },
  )
})

test('an issue that began long ago doesn’t end reading back through several organizations', async (t) => {
  const other = { ...PROJECT, id: '8', organization: { slug: 'tea' } }
  const { issue, whole } = returned(999, after(1))
  const many = (count: number, from: number) =>
    Array.from({ length: count }, (_, n) => issueOf(from + n, { firstSeen: after(50) }))
  const sentry = playedSentry({
    'projects/': [PROJECT, other],
    'organizations/acme/issues/': [...many(150, 1), issue],
    'organizations/acme/issues/999/': whole,
    'organizations/tea/issues/': many(20, 200),
  })
  const { services } = await testConnector(t, FOLDER, { service: sentry.fetch })
  assert.equal(await services.count('sentry', undefined, SINCE), 170)

  const pages: unknown[] = []
  sentry.asked.length = 0
  await services.back('sentry', undefined, SINCE, {
    page: ({ items, about, next }) => void pages.push([items.length, about, next]),
  })
  const mark = '{"acme":"100","tea":0}'
  assert.deepEqual(pages, [
    [121, 170, mark],
    [50, null, null],
  ])
  assert.equal(sentry.asked.filter((path) => path.startsWith('organizations/tea')).length, 2)
})

for (const [stars, teams, wanted, why] of [
  [['1'], ['2'], ['1'], 'the starred alone'],
  [[], ['2', '3'], ['2', '3'], 'else their teams’'],
  [[], [], ['1', '2', '3'], 'else all'],
] as const) {
  test(`which projects are watched: ${why}`, async (t) => {
    const projects = ['1', '2', '3'].map((id) => ({
      ...PROJECT,
      id,
      isBookmarked: (stars as readonly string[]).includes(id),
      isMember: (teams as readonly string[]).includes(id),
    }))
    const sentry = playedSentry({ 'projects/': projects, 'organizations/acme/issues/': [] })
    const { services } = await testConnector(t, FOLDER, { service: sentry.fetch })
    await services.items('sentry', undefined, SINCE)
    const search = sentry.asked.find((path) => path.includes('firstSeen'))
    assert.deepEqual(
      [...(search ?? '').matchAll(/project=(\d)/g)].map(([, id]) => id),
      wanted,
    )
  })
}
