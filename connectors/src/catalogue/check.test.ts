import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { LookResult, RunSql } from '#packages/engine'
import { catalogue } from './catalogue.ts'

const NOW = 1_800_000_000_000

interface Request {
  url: string
  headers: Headers
  body?: string
}

/** Answers by the end of an address; an address without an answer is a server’s failure. */
function services(answers: Record<string, object | number>) {
  const asked: Request[] = []
  const f: typeof globalThis.fetch = async (input, init) => {
    const url = String(input)
    asked.push({ url, headers: new Headers(init?.headers), body: init?.body as string })
    const answer = Object.entries(answers).find(([end]) => url.endsWith(end))?.[1] ?? 500
    return typeof answer === 'number' ? new Response('', { status: answer }) : Response.json(answer)
  }
  return { asked, f }
}

const check = (
  service: string,
  key: string | Record<string, string>,
  f: typeof fetch,
  sql?: RunSql,
) => catalogue(() => NOW).check(service, key, { f, sql })

const viewer = { data: { viewer: { email: 'ada@a.test' }, teams: { nodes: [{}] } } }
const pages = (n: number) => ({ results: Array.from({ length: n }, () => ({})) })
const noPage = 'It can’t see any page yet. Share a page with it: ••• › Connections.'
const bot = { bot: { workspace_name: 'Acme' } }

for (const [service, answers, expected, why] of [
  ['nobody-knows', {}, { ok: true }, 'without a check any key is taken'],
  [
    'linear',
    { graphql: viewer },
    { ok: true, who: 'ada@a.test', seen: 'We can see 1 team.' },
    'one',
  ],
  [
    'linear',
    { graphql: { data: {} } },
    { ok: false, error: 'wrong_key' },
    'a refusal that says 200',
  ],
  ['vercel', { user: 401 }, { ok: false, error: 'wrong_key' }, 'a refused key'],
  ['vercel', { user: 429 }, { ok: false, error: 'offline' }, 'a busy service refuses nothing'],
  ['elevenlabs', { user: { first_name: '' } }, { ok: true }, 'an empty name is none'],
  ['elevenlabs', { user: { first_name: 5 } }, { ok: true }, 'a number isn’t one either'],
  [
    'notion',
    { me: bot, search: pages(100) },
    { ok: true, who: 'Acme', seen: 'Shared with 100+ pages.' },
    'a full page may not be all',
  ],
  [
    'notion',
    { me: bot, search: pages(0) },
    { ok: true, who: 'Acme', seen: noPage },
    'nothing shared',
  ],
  ['notion', { me: bot }, { ok: true, who: 'Acme' }, 'a failed count proves nothing'],
  [
    'discord',
    { '@me': { username: 'bot' }, guilds: [{}, {}] },
    { ok: true, who: 'bot', seen: 'The bot is in 2 servers.' },
    'several',
  ],
] as [string, Record<string, object | number>, LookResult, string][]) {
  test(`the check of a ${service} key: ${why}`, async () => {
    assert.deepEqual(await check(service, 'a key', services(answers).f), expected)
  })
}

for (const [key, sent] of [
  ['lin_api_1', 'lin_api_1'],
  ['other', 'Bearer other'],
] as const) {
  test(`Linear is sent “${sent}”`, async () => {
    const { asked, f } = services({ graphql: viewer })
    await check('linear', key, f)
    assert.equal(asked[0]?.headers.get('authorization'), sent)
  })
}

for (const [typed, host] of [
  ['acme', 'acme.myshopify.com'],
  ['https://Acme.myshopify.com/products', 'acme.myshopify.com'],
  ['https://admin.shopify.com/store/acme/settings', 'acme.myshopify.com'],
  ['shop.acme.test', 'shop.myshopify.com'],
  ['evilmyshopify.com', 'evilmyshopify.myshopify.com'],
  ['evil.test\\.myshopify.com', 'evil.myshopify.com'],
] as const) {
  test(`a Shopify secret for “${typed}” goes to ${host}`, async () => {
    const { asked, f } = services({
      access_token: { access_token: 'made', expires_in: 60 },
      'shop.json': { shop: { name: 'Acme' } },
    })
    const answer = await check('shopify', { store: typed, client: ' c ', secret: 's' }, f)
    assert.deepEqual(answer, {
      ok: true,
      who: 'Acme',
      key: { token: 'made', expires: NOW + 60_000 },
    })
    assert.deepEqual(
      asked.map(({ url }) => new URL(url).host),
      [host, host],
    )
    assert.equal(asked[1]?.headers.get('x-shopify-access-token'), 'made')
  })
}

test('Atlassian is asked at the person’s own site', async () => {
  const { asked, f } = services({ myself: { displayName: 'Ada' }, 'maxResults=50': { total: 3 } })
  const key = { token: 't', email: ' ada@a.test ' }
  assert.deepEqual(await check('atlassian', key, f), {
    ok: false,
    error: 'wrong_key',
    said: 'Give your email and your site’s address too.',
  })
  const answer = await check('atlassian', { ...key, site: 'acme' }, f)
  assert.deepEqual(answer, { ok: true, who: 'Ada', seen: 'We can see 3 Jira projects.' })
  assert.equal(asked[0]?.url, 'https://acme.atlassian.net/rest/api/3/myself')
  assert.equal(asked[0]?.headers.get('authorization'), `Basic ${btoa('ada@a.test:t')}`)
})

const failing = (message: string, code: string) => async () => {
  throw Object.assign(new Error(message), { code })
}
const silent = { ok: false, error: 'offline', said: 'The database didn’t answer.' }

for (const [why, sql, expected] of [
  ['no way to ask', undefined, { ok: false, error: 'offline' }],
  [
    'a refused password',
    failing('password authentication failed for user "ada"', '28P01'),
    { ok: false, error: 'wrong_key' },
  ],
  ['no connection', failing('connect ECONNREFUSED 127.0.0.1:5432', 'ECONNREFUSED'), silent],
  [
    'a server that isn’t found, called “auth”',
    failing('getaddrinfo ENOTFOUND auth.example.com', 'ENOTFOUND'),
    silent,
  ],
] as [string, RunSql | undefined, LookResult][]) {
  test(`the check of a database: ${why}`, async () => {
    assert.deepEqual(await check('postgres', 'postgres://db', fetch, sql), expected)
  })
}

test('a database’s user that may change tables is told so', async () => {
  const answers = [{ user: 'ada', database: 'shop' }, { n: 12 }, { n: 3 }]
  const answer = await check('postgres', 'postgres://db', fetch, async () => [
    answers.shift() ?? {},
  ])
  assert.deepEqual(answer, {
    ok: true,
    who: 'ada on shop',
    seen: 'We can see 12 tables. It could also change 3 tables: a read-only user is safer.',
  })
})
