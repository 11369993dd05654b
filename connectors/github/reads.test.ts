import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { offersRegistry } from '#packages/spaces'
import { hitOf, playedGitHub } from '../../tests/fakes/github.ts'
import { testConnector } from '../src/test-connector.ts'
import { offers } from './offers/index.ts'

const REPO = 'repos/acme/web'

async function connected(
  t: TestContext,
  says: Parameters<typeof playedGitHub>[0],
  accounts: string[] = ['ada'],
) {
  const github = playedGitHub(says)
  const { call } = await testConnector(t, import.meta.dirname, { service: github.fetch, accounts })
  return { github, call }
}

const pull = (number: number, more: object = {}) => ({
  number,
  title: 'Tea',
  state: 'closed',
  user: { login: 'grace' },
  head: { ref: 'tea' },
  ...more,
})
const day = '2027-01-02T12:00:00Z'

for (const [fn, input, says, summary] of [
  [
    'issues',
    { repo: 'acme/web', count: 2 },
    { [`${REPO}/issues`]: [{ number: 1 }, { number: 2, pull_request: {} }] },
    '1 open issue in acme/web, the most recently updated',
  ],
  [
    'issues',
    { repo: 'acme/web', words: 'tea', count: 1 },
    { 'search/issues': [hitOf(1), hitOf(2)] },
    '2 issues in acme/web for “tea”, and 1 more',
  ],
  ['issues', {}, { 'search/issues': [] }, 'No open issues are assigned to you or opened by you'],
  [
    'my_issues',
    { role: 'created', state: 'all' },
    { 'search/issues': [hitOf(1)] },
    '1 issue opened by you',
  ],
  [
    'my_prs',
    { state: 'merged' },
    { 'search/issues': [hitOf(1, { pull_request: {} })] },
    '1 merged pull request waiting for your review; 1 merged pull request opened by you',
  ],
  [
    'prs',
    { repo: 'acme/web', state: 'merged', count: 80 },
    { [`${REPO}/pulls`]: [pull(1), pull(2, { merged_at: day })] },
    '1 merged pull request in acme/web',
  ],
  [
    'commits',
    { repo: 'acme/web', branch: 'tea', since: '2027-01-02', count: 1 },
    { [`${REPO}/commits`]: [{ sha: '1234567890' }, {}] },
    'The newest 1 commit in acme/web on tea since 2027-01-02 00:00',
  ],
  [
    'notifications',
    {},
    { notifications: [{ id: '1', subject: { url: 'x/7' } }] },
    '1 unread notification',
  ],
  [
    'me',
    {},
    { user: { login: 'ada', name: 'Ada' }, 'user/orgs': [{ login: 'acme' }, { login: 'bo' }] },
    'You are @ada (Ada) on GitHub, in acme, bo',
  ],
  [
    'repos',
    { owner: '@Ada' },
    { 'user/repos': [{ full_name: 'ada/tea' }] },
    '1 repository of your own',
  ],
  [
    'repos',
    { owner: 'https://github.com/acme/web', words: 'TEA', count: 1 },
    {
      'orgs/acme/repos': Array.from({ length: 100 }, (_, n) => ({
        full_name: `acme/${n}`,
        topics: n < 2 ? ['tea'] : [],
      })),
    },
    '2 repositories in acme for “TEA” among the 100 pushed most recently; the 1 pushed most recently here',
  ],
  [
    'search',
    { words: 'tea', kind: 'repos', owner: 'grace' },
    { 'search/repositories': [] },
    'No repositories on GitHub for “tea”',
  ],
  [
    'list_releases',
    { repo: 'acme/web' },
    { [`${REPO}/releases`]: [{ tag_name: 'v1' }] },
    '1 release of acme/web',
  ],
] as const) {
  test(`github.${fn} ${JSON.stringify(input)}: ${summary}`, async (t) => {
    const { call } = await connected(t, says as Parameters<typeof playedGitHub>[0])
    assert.equal((await call(`github.${fn}`, input)).summary, summary)
  })
}

test('a search is narrowed as GitHub takes it', async (t) => {
  const { call, github } = await connected(t, { 'search/issues': [], 'search/repositories': [] })
  await call('github.search', { words: 'cold  tea', owner: '@acme' })
  await call('github.search', { words: 'tea', kind: 'repos', owner: 'acme' })
  const queries = github.asked.map((path) => /q=([^&]*)/.exec(path)?.[1])
  assert.deepEqual(queries, ['cold tea is:issue org:acme', 'tea user:acme'])
})

test('a key without the right to read notifications is told how to get it', async (t) => {
  const { call } = await connected(t, { notifications: 403 })
  await assert.rejects(call('github.notifications'), {
    line: 'Your GitHub key can’t read notifications.',
  })
})

test('a pull request as text, by its link', async (t) => {
  const { call } = await connected(t, {
    [`${REPO}/pulls/7`]: pull(7, {
      merged_at: day,
      created_at: day,
      body: 'x'.repeat(3_500),
      base: { ref: 'main' },
      changed_files: 1,
      additions: 2,
      requested_reviewers: [{ login: 'cy' }],
    }),
    [`${REPO}/pulls/7/files`]: [{ filename: 'a.ts', status: 'added', additions: 2 }],
    [`${REPO}/pulls/7/reviews`]: [
      { user: { login: 'bo' }, state: 'APPROVED' },
      { user: { login: 'bo' }, state: 'CHANGES_REQUESTED' },
      { user: { login: 'bo' }, state: 'COMMENTED' },
    ],
  })
  const { data } = await call('github.pr', { repo: 'https://github.com/acme/web/pull/7' })
  assert.deepEqual((data as { text: string }).text.split('\n\n'), [
    '#7 Tea: merged 2027-01-02, by grace, 2027-01-02. tea into main: 1 file, +2 −0.',
    'Reviews: bo changes requested.',
    'Waiting for: cy.',
    `${'x'.repeat(3_000)}…`,
    'Files\na.ts (added, +2 −0)',
  ])
  await assert.rejects(call('github.pr', { repo: 'acme/web' }), { status: 400 })
})

const base64 = (text: string) => ({ content: Buffer.from(text).toString('base64') })

test('a repository is read for anyone, without what can’t be', async (t) => {
  const says = {
    [REPO]: {
      full_name: 'acme/web',
      description: 'A tool',
      default_branch: 'main',
      topics: ['tea'],
      pushed_at: day,
      stargazers_count: 3,
    },
    [`${REPO}/readme`]: base64('# Web\n'),
    [`${REPO}/contents`]: [{ name: 'src', type: 'dir' }, { name: 'a.ts' }],
    [`${REPO}/issues`]: [
      { number: 7, title: 'Tea', state: 'open', pull_request: {}, updated_at: day },
    ],
  }
  for (const accounts of [[], ['ada', 'ben']]) {
    const { call } = await connected(t, says, accounts)
    const { data } = await call('github.read', { link: 'acme/web' })
    assert.deepEqual(data, {
      title: 'acme/web',
      private: false,
      text: [
        'A tool.\nPublic repository, default branch main, 3 stars, last pushed 2027-01-02. Topics: tea.',
        'README\n# Web',
        'Files\nsrc/\na.ts',
        'Issues and pull requests\n#7 Tea (open, pull request, 2027-01-02)',
      ].join('\n\n'),
    })
  }
})

for (const [link, says, read] of [
  [
    'acme/web/pull/7',
    {
      [`${REPO}/issues/7`]: pull(7, { created_at: day, comments: 1, labels: [{ name: 'bug' }] }),
      [`${REPO}/issues/7/comments`]: [{ body: ' Hi ', created_at: day }],
    },
    '#7 Tea: closed issue in acme/web, by grace, 2027-01-02. Labels: bug\n\nComments\nsomeone (2027-01-02): Hi',
  ],
  ['acme/web/blob/main/a%20b', { [`${REPO}/contents/a%20b`]: base64('Tea') }, 'Tea'],
  [
    'acme/web/blob/main/a.png',
    { [`${REPO}/contents/a.png`]: base64('\0') },
    'a.png: a file with no text to read.',
  ],
  [
    'acme/web/blob/main/log',
    { [`${REPO}/contents/log`]: { content: '', encoding: 'none', size: 2_000_000 } },
    'log: a file too big for GitHub to give its text.',
  ],
  ['acme/web/issues/9', { [REPO]: {} }, 'There’s no #9 in acme/web.'],
  ['acme/web/issues/9', {}, 'Private repo. Connect GitHub to read it.'],
  ['github.com/acme/web/blob/main/%2e%2e/x', {}, '“..” isn’t a name on GitHub.'],
  ['example.com', {}, '“example.com” isn’t on GitHub. Give a link to GitHub, or owner/name.'],
] as const) {
  test(`without an account ${link} reads: ${read}`, async (t) => {
    const { call } = await connected(t, says as Parameters<typeof playedGitHub>[0], [])
    const text = await call('github.read', { link }).then(
      ({ data }) => (data as { text: string }).text,
      (error) => error.line,
    )
    assert.equal(text, read)
  })
}

test('a pasted link becomes what it leads to', () => {
  const registry = offersRegistry()
  registry.declare({ id: 'github', name: 'GitHub', logo: 'github', where: 'service', offers })
  for (const [link, found] of [
    ['https://www.github.com/acme/web.git', 'github.repo acme/web'],
    ['github.com/acme/web/settings?x=1', 'github.repo acme/web'],
    ['https://github.com/acme/web/blob/main/a/b.ts#L1', 'github.repo acme/web/blob/main/a/b.ts'],
    ['https://github.com/acme/web/pull/12/files', 'github.issue acme/web/pull/12'],
    ['https://github.com/acme/web/releases/tag/v1', 'github.releases acme/web'],
  ] as const) {
    const { kind, address } = registry.byLink(link) ?? {}
    assert.equal(`${kind} ${address}`, found, link)
  }
})
