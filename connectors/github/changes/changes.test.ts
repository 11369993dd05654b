import assert from 'node:assert/strict'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { TessaryError } from '#packages/contracts'
import { playedGitHub } from '../../../tests/fakes/github.ts'
import { testConnector } from '../../src/test-connector.ts'
import { refusedPress, refusedPull } from './press-call.ts'

const FOLDER = join(import.meta.dirname, '..')
const ISSUE = 'repos/acme/web/issues/7'
const input = { repo: 'acme/web', number: 7 }

async function connected(t: TestContext, says: Parameters<typeof playedGitHub>[0]) {
  const github = playedGitHub(says)
  return { github, ...(await testConnector(t, FOLDER, { service: github.fetch })) }
}

test('labels are put on, then taken off one by one', async (t) => {
  const { call, github } = await connected(t, {
    [`POST ${ISSUE}/labels`]: [{ name: 'bug' }, { name: 'a/b' }, { name: 'tea' }],
    [`DELETE ${ISSUE}/labels/a%2Fb`]: [{ name: 'bug' }, { name: 'tea' }],
  })
  const change = { ...input, add: ['tea'], remove: ['a/b'] }
  const { summary, data } = await call('github.change_labels', change)
  assert.equal(summary, '#7 in acme/web is labelled bug, tea')
  assert.deepEqual(data, { labels: ['bug', 'tea'] })
  assert.deepEqual(github.sent.at(0)?.body, { labels: ['tea'] })

  const before = github.sent.length
  // Its address is the one that takes off every label.
  const dots = call('github.change_labels', { ...input, add: ['tea'], remove: ['.'] })
  await assert.rejects(dots, { status: 400 })
  await assert.rejects(call('github.change_labels', input), {
    line: 'Which label? Name one to put on or take off.',
  })
  assert.equal(github.sent.length, before)
})

test('a login that GitHub leaves out wasn’t assigned', async (t) => {
  const { call } = await connected(t, {
    [`POST ${ISSUE}/assignees`]: { assignees: [{ login: 'Grace' }] },
  })
  const { summary } = await call('github.change_assignees', { ...input, add: ['@grace'] })
  assert.equal(summary, '#7 in acme/web is assigned to Grace')
  await assert.rejects(call('github.change_assignees', { ...input, add: ['grace', 'bo'] }), {
    line: 'GitHub didn’t assign bo: that login can’t be assigned in acme/web. Pick someone with access to it.',
  })
})

test('a refused change says what the key lacks', async (t) => {
  const { call } = await testConnector(t, FOLDER, {
    accounts: [{ account: 'ada', via: 'cli', way: 'gh' }],
    exec: async () => ({ code: 1, out: '', err: 'HTTP 403: Resource not accessible' }),
  })
  await assert.rejects(call('github.change_labels', { ...input, add: ['tea'] }), {
    line: 'GitHub didn’t change its labels: your key isn’t allowed to (it needs Issues and Pull requests read and write). Nothing changed.',
  })
})

test('a pull request goes into the default branch, under its title’s first line', async (t) => {
  const { call, github } = await connected(t, {
    'repos/acme/web': { default_branch: 'main' },
    'POST repos/acme/web/pulls': { number: 8, html_url: 'https://github.com/acme/web/pull/8' },
  })
  const pull = { repo: 'acme/web', from: 'tea', title: 'Tea\nand more' }
  const { summary } = await call('github.make_pull_request', pull)
  assert.equal(summary, 'Made pull request #8 in acme/web: tea into main')
  assert.deepEqual(github.sent[0]?.body, { title: 'Tea', head: 'tea', base: 'main' })
  await assert.rejects(call('github.make_pull_request', { ...pull, from: 'main' }), {
    line: 'main is the branch it would go into. Give the branch with the change.',
  })
})

test('what the Inbox’s presses send', async (t) => {
  const { call, github } = await connected(t, {
    'repos/acme/web': { allow_merge_commit: false },
    'POST repos/acme/web/pulls/7/reviews': {},
    'PUT repos/acme/web/pulls/7/merge': {},
    [`PATCH ${ISSUE}`]: {},
  })
  await call('github.add_review', { ...input, as: 'approve' })
  await call('github.add_review', { ...input, as: 'changes', text: 'Colder.' })
  await call('github.make_merge', input)
  await call('github.change_issue', { ...input, state: 'closed' })
  assert.deepEqual(
    github.sent.map(({ body }) => body),
    [
      { event: 'APPROVE' },
      { event: 'REQUEST_CHANGES', body: 'Colder.' },
      { merge_method: 'squash' },
      { state: 'closed' },
    ],
  )
})

test('an agent’s change is asked about by what it really does', async (t) => {
  const head = { ref: 'tea', sha: 'a1b2c3d4e5' }
  const { e, github } = await connected(t, {
    'repos/acme/web/pulls/7': {
      title: 'Tea',
      user: { login: 'grace' },
      head,
      base: { ref: 'main' },
    },
    'PUT repos/acme/web/pulls/7/merge': {},
  })
  const pullCard = { title: 'Tea', by: 'grace', from: 'tea', into: 'main', commit: 'a1b2c3d' }
  async function asked(name: string, more: object, answer: string) {
    // A link may begin like another repository.
    const call = { repo: 'https://github.com/acme/web?github.com/ada/tea', ...more }
    const calling = e.dispatch(name, call, { origin: 'chat', agent: 'chat' })
    while (!e.asks.waiting().length) await new Promise(setImmediate)
    const [{ id, title, card } = { id: '' }] = e.asks.waiting()
    e.asks.answer(id, answer)
    await calling
    return { title, card }
  }

  for (const [name, more, title, card] of [
    ['comment', { number: 7, text: 'Hi' }, 'Comment on #7 in acme/web?', undefined],
    ['add_review', { number: 7, as: 'approve' }, 'Approve #7 in acme/web?', pullCard],
    ['change_issue', { number: 7, state: 'closed' }, 'Close #7 in acme/web?', undefined],
    [
      ...(['change_labels', { number: 7, add: ['bug'] }] as const),
      ...(['Change the labels of #7 in acme/web?', { add: ['bug'], remove: [] }] as const),
    ],
    [
      ...(['change_assignees', { number: 7, remove: ['bo'] }] as const),
      ...(['Change who is assigned to #7 in acme/web?', { add: [], remove: ['bo'] }] as const),
    ],
    ['make_issue', { title: 'Cold' }, 'Make an issue in acme/web?', { title: 'Cold' }],
    [
      ...(['make_pull_request', { title: 'Tea', from: 'tea' }] as const),
      'Make a pull request in acme/web?',
      { title: 'Tea', from: 'tea', into: 'the default branch' },
    ],
  ] as const) {
    assert.deepEqual(await asked(`github.${name}`, more, 'no'), { title, card }, name)
  }
  assert.equal(github.sent.length, 0)

  assert.deepEqual(await asked('github.make_merge', { number: 7, method: 'squash' }, 'send'), {
    title: 'Merge #7 in acme/web?',
    card: pullCard,
  })
  const [merged] = github.sent
  assert.deepEqual(merged?.body, { merge_method: 'squash', sha: head.sha }, 'and nothing newer')
})

test('what may have been made isn’t to be tried again unseen', async (t) => {
  const { call, services } = await connected(t, {
    [`POST ${ISSUE}/comments`]: 502,
    'POST repos/acme/web/issues': 502,
    'POST repos/acme/web/pulls': 502,
    'POST repos/acme/web/pulls/7/reviews': 502,
    'PUT repos/acme/web/pulls/7/merge': 502,
  })
  const fix = 'It may be on GitHub all the same. Look there before trying again.'
  for (const [name, more] of [
    ['comment', { text: 'Hi' }],
    ['add_review', { as: 'approve' }],
    ['make_merge', { method: 'merge' }],
    ['make_issue', { title: 'Cold' }],
    ['make_pull_request', { title: 'Tea', from: 'tea', into: 'main' }],
  ] as const) {
    await assert.rejects(call(`github.${name}`, { ...input, ...more }), { fix }, name)
  }
  const reply = { thread: 'acme/web#7', text: 'Hi' }
  await assert.rejects(services.send('github', undefined, reply), { fix })
})

const words = { doing: 'merge it', needs: 'Contents', press: 'Merge' }

for (const [detail, what] of [
  ['405 {"message":"Pull Request is not mergeable"}', 'it can’t be merged now (a check failing'],
  ['409 {"message":"Head branch was modified."}', 'its branch changed since it was read'],
  ['422 Can not approve your own pull request', 'a pull request’s author can’t approve it'],
  ['422 {"message": "Say \\"please\\"."}', 'Say \\"please\\"'],
  ['422', 'it wasn’t a request GitHub takes'],
  ['500 4220', undefined],
  ['502 <p>Reference 409</p>', undefined],
  ['Post "https://api.github.com/repos/a/b/issues/422/comments": timeout', undefined],
] as const) {
  test(`a change refused with ${detail}: ${what}`, () => {
    const failure = new TessaryError('GitHub didn’t answer.', { detail, status: 502 })
    const line = refusedPress(failure, words)?.line
    assert.equal(line?.startsWith(`GitHub didn’t merge it: ${what}`), what && true)
  })
}

for (const [line, status] of [
  ['#422 in acme/web isn’t on GitHub, or the key can’t see it.', 404],
  ['GitHub stopped taking the key.', 403],
] as const) {
  test(`“${line}” stands: the change itself wasn’t refused`, () => {
    assert.equal(refusedPress(new TessaryError(line, { status }), words), undefined)
  })
}

for (const [detail, what] of [
  ['422 A pull request already exists for acme:tea.', 'a pull request from tea is already open'],
  ['422 No commits between main and tea', 'tea has nothing that main doesn’t'],
  ['422 {"field":"base","code":"invalid"}', 'there is no branch called main'],
  ['500 No commits between main and tea', undefined],
] as const) {
  test(`a pull request refused with ${detail}: ${what}`, () => {
    const failure = new TessaryError('GitHub didn’t answer.', { detail, status: 502 })
    const line = refusedPull(failure, 'tea', 'main')?.line
    assert.equal(line, what && `GitHub didn’t take it: ${what}. Nothing was made.`)
  })
}
