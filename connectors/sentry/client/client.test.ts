/*
 * Checks how the Sentry client reads what people type, words failures, keeps its lists and tests a
 * token. Tables of input and result cover addresses and references without a service. The rest
 * runs against a played Sentry, either through `testConnector` or through a small kit from
 * `kitOf`, whose clock and key a test can change.
 */
import assert from 'node:assert/strict'
import { join } from 'node:path'
import { test } from 'node:test'
import type { TessaryError } from '#packages/contracts'
import type { ConnectorKit } from '#packages/engine'
import { issueOf, PROJECT, playedSentry } from '../../../tests/fakes/sentry.ts'
import { NOW, testConnector } from '../../src/test-connector.ts'
import { apiOf } from './address.ts'
import { keptLists } from './kept-lists.ts'
import { look } from './key-check.ts'
import { issueRef, projectRef } from './references.ts'
import { all } from './requests.ts'

const FOLDER = join(import.meta.dirname, '..')

// An organization's subdomain falls back to the hosted API, while a region keeps its own host. An
// installation path such as `/sentry` survives, and `notsentry.io` is a server of its own because
// no dot precedes the hosted name.
for (const [typed, api] of [
  ['', 'https://sentry.io/api/0'],
  ['acme.sentry.io/issues/7', 'https://sentry.io/api/0'],
  ['https://de.sentry.io/', 'https://de.sentry.io/api/0'],
  ['http://10.0.0.7:9000/api/0/projects/', 'http://10.0.0.7:9000/api/0'],
  ['https://example.com/sentry/organizations/acme/issues/', 'https://example.com/sentry/api/0'],
  ['https://notsentry.io//', 'https://notsentry.io/api/0'],
] as const) {
  test(`the API of “${typed}”`, () => assert.equal(apiOf(typed), api))
}

// Short ids are trimmed and put in capitals. A subdomain names the organization unless it is a
// region, as `us` is.
for (const [typed, ref] of [
  ['12', { id: '12' }],
  [' web-1a3 ', { short: 'WEB-1A3' }],
  ['https://acme.sentry.io/issues/12/?project=7', { id: '12', org: 'acme' }],
  ['us.sentry.io/issues/12', { id: '12' }],
  ['https://example.com/organizations/acme/issues/12/events/1/', { id: '12', org: 'acme' }],
] as const) {
  test(`the issue “${typed}”`, () => assert.deepEqual(issueRef(typed), ref))
}

for (const [typed, ref] of [
  ['acme/web/', { org: 'acme', slug: 'web' }],
  ['web', { slug: 'web' }],
  ['acme.sentry.io/projects/web/?project=7', { org: 'acme', slug: 'web' }],
  ['https://us.sentry.io/projects/web', { slug: 'web' }],
  ['https://sentry.io/organizations/acme/projects/web/', { org: 'acme', slug: 'web' }],
] as const) {
  test(`the project “${typed}”`, () => assert.deepEqual(projectRef(typed), ref))
}

test('what is no issue, project or organization is asked of nobody', async (t) => {
  const { call, requests } = await testConnector(t, FOLDER, { service: playedSentry().fetch })
  // The reference is parsed without a request, so this throws at once and needs no awaited
  // rejection.
  assert.throws(() => projectRef('a web/site'), { line: '“a web/site” isn’t a Sentry project.' })
  // In the last two the issue is fine and only the organization is wrong. A link is taken apart
  // first, so the message names “..” and not the whole text.
  for (const [input, line] of [
    [{ issue: 'tea' }, '“tea” isn’t a Sentry issue.'],
    [{ issue: '12', org: '../x' }, '“../x” isn’t a Sentry organization.'],
    [{ issue: '12', org: 'x/organizations/..' }, '“..” isn’t a Sentry organization.'],
  ] as const) {
    await assert.rejects(call('sentry.get_issue', input), { line, status: 400 })
  }
  assert.equal(requests.length, 0)
})

// Each row gives a status, a body, headers and the part of the error that matters. Of the 429s,
// 120 seconds become 2 minutes, a reset 8.5 seconds ahead is rounded up to 9, and no header at all
// gives 0.
for (const [status, body, headers, wanted] of [
  [400, { detail: 'Bad words' }, {}, { line: 'Sentry turned that down: Bad words' }],
  [400, { detail: { message: 'Bad' } }, {}, { line: 'Sentry turned that down: Bad' }],
  [400, ['?'], {}, { line: 'Sentry turned that down.' }],
  [403, {}, {}, { line: 'Sentry said the token has no access to this issue.' }],
  [429, {}, { 'retry-after': '120' }, { fix: 'Ask again in about 2 minutes.', retryAfter: 120 }],
  [
    429,
    {},
    { 'x-sentry-rate-limit-reset': String(NOW / 1000 + 8.5) },
    { fix: 'Ask again in 9 seconds.', retryAfter: 9 },
  ],
  [429, {}, {}, { fix: 'Ask again in a minute.', retryAfter: 0 }],
] as [number, unknown, Record<string, string>, Partial<TessaryError>][]) {
  test(`a ${status} with ${JSON.stringify([body, headers])}`, async (t) => {
    const service = () => Response.json(body, { status, headers })
    const { call } = await testConnector(t, FOLDER, { service })
    await assert.rejects(call('sentry.get_issue', { issue: '12', org: 'acme' }), wanted)
  })
}

test('lists are read once in ten minutes, and anew for another token', async () => {
  // Refusing the organizations forces the detour through the projects. The same project twice must
  // still give its organization once.
  const sentry = playedSentry({ 'organizations/': 403, 'projects/': [PROJECT, PROJECT] })
  let now = NOW
  let token = 'ada'
  // The lists are remembered for each kit object, so the test keeps one kit and changes the clock
  // and token behind it. A new kit would always read anew.
  const kit = kitOf({
    now: () => now,
    key: async () => token,
    fetch: (url, init) => sentry.fetch(new Request(url, init)),
  })
  const lists = keptLists()
  const pathsAsked = async () => {
    assert.deepEqual(await lists.orgs(kit), [PROJECT.organization], 'the projects name it too')
    // Taking the paths out empties the record, so the next check sees only its own requests.
    return sentry.asked.splice(0)
  }
  const both = ['organizations/', 'projects/']
  assert.deepEqual(await pathsAsked(), both)
  // One millisecond short of 600,000 the list still counts as fresh; at exactly 600,000 it is read
  // again.
  now += 599_999
  assert.deepEqual(await pathsAsked(), [])
  now += 1
  assert.deepEqual(await pathsAsked(), both)
  // The clock stands still here, so only the changed token can cause the new reading.
  token = 'grace'
  assert.deepEqual(await pathsAsked(), both)
})

test('a list ends after five pages, and with the last one that has results', async () => {
  const rows = (length: number) => Array.from({ length }, (_, n) => issueOf(n))
  // 600 rows would need six pages of 100, so the list is cut at 500. The 150 end on the second
  // page, before the limit.
  const { fetch } = playedSentry({ long: rows(600), short: rows(150) })
  const kit = kitOf({ fetch: (url, init) => fetch(new Request(url, init)) })
  assert.equal((await all(kit, 'long', 'it')).length, 500)
  assert.equal((await all(kit, 'short', 'it')).length, 150)
})

function kitOf(parts: Partial<ConnectorKit>) {
  // Just these members exist unless a test adds more; the cast hides that from the type checker,
  // so code that needs another one fails when run.
  const usual = { name: 'Sentry', key: async () => 'a-key', fields: async () => ({}) }
  return { ...usual, ...parts } as ConnectorKit
}

test('a token is checked by what it sees, and may be refused one of the two', async () => {
  const check = (says: Parameters<typeof playedSentry>[0], base?: string) =>
    look(
      { token: 'a-key', ...(base && { base }) },
      { now: NOW, f: (url, init) => playedSentry(says).fetch(new Request(url, init)) },
    )
  const account = { ok: true, who: 'Acme', account: 'acme' }
  assert.deepEqual(await check({}), { ...account, seen: 'We can see 1 project.' })
  // On another server the account also carries the host with its port, and the refused list adds a
  // hint about the scope to give.
  assert.deepEqual(await check({ 'organizations/': 403 }, 'sentry.example.com:9000'), {
    ...account,
    account: 'acme@sentry.example.com:9000',
    seen: 'We can see 1 project. It can’t read your organizations: give it org:read.',
  })
  assert.deepEqual(await check({ 'projects/': 403 }), {
    ...account,
    seen: 'It can’t read your projects: give it project:read.',
  })
  // With both lists refused there is nothing to tell whose token it is, so the check rejects
  // instead of returning a result.
  await assert.rejects(check({ 'organizations/': 403, 'projects/': 403 }))
  const noSentry = { ok: false, error: 'wrong_key', said: 'That isn’t the address of a Sentry.' }
  assert.deepEqual(await check({}, 'not an address'), noSentry)
  // The address is valid, but an object where a list belongs shows that no Sentry answers there.
  assert.deepEqual(await check({ 'organizations/': {} }, 'example.com'), noSentry)
})
