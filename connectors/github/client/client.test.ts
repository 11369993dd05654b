/*
 * Checks how GitHub is reached and how its refusals are read. Some tests run whole calls through a
 * test connector, with a fake `exec` in place of gh or a fake `service` in place of the API. The
 * others call `ghFailed`, `rateLimitWait` and `look` directly, two of them over tables with one
 * test per row. Times are counted from the fixed `NOW`, so waits come out the same on every run.
 */
import assert from 'node:assert/strict'
import { join } from 'node:path'
import { test } from 'node:test'
import type { ProgramResult } from '#packages/engine'
import { NOW, testConnector } from '../../src/test-connector.ts'
import { ghFailed } from './gh-failed.ts'
import { look } from './key-check.ts'
import { rateLimitWait } from './rate-limit.ts'

const FOLDER = join(import.meta.dirname, '..')
/**
 * `ghFailed` takes no more of a kit than these two members.
 */
const kit = { name: 'GitHub', stopped() {} }

test('gh is asked for an account that was connected through it', async (t) => {
  const starts: string[][] = []
  const issue = { number: 7, title: 'Tea', state: 'open', comments: 0 }
  const { call, requests } = await testConnector(t, FOLDER, {
    accounts: [{ account: 'ada', via: 'cli', way: 'gh' }],
    async exec(command, args): Promise<ProgramResult> {
      starts.push([command, ...args])
      return { code: 0, out: JSON.stringify(issue), err: '' }
    },
  })
  const { summary } = await call('github.issue', { repo: 'acme/web', number: 7 })
  assert.equal(summary, '#7 Tea (open, 0 comments)')
  // Only the last run is compared, so earlier runs of gh wouldn't matter here.
  assert.deepEqual(starts.at(-1), [
    ...['gh', 'api', 'repos/acme/web/issues/7', '-X', 'GET'],
    ...['-H', 'Accept: application/vnd.github+json'],
  ])
  // An account that came through gh must not reach the API by a direct request as well.
  assert.equal(requests.length, 0)
})

test('nothing is sent as someone else whom gh was switched to', async (t) => {
  const starts: string[] = []
  // The capital differs from the account's "ada" on purpose: logins are compared without case, so
  // the first comment goes through.
  let login = 'Ada'
  const { call } = await testConnector(t, FOLDER, {
    accounts: [{ account: 'ada', via: 'cli', way: 'gh' }],
    // Picks the second and fourth argument. For the account check, `api user --jq .login`, the
    // fourth is ".login"; for other calls it is the HTTP method after `-X`.
    async exec(_, [, path = '', , method]): Promise<ProgramResult> {
      starts.push(path)
      return { code: 0, out: method === '.login' ? login : '{}', err: '' }
    },
  })
  const comment = { repo: 'acme/web', number: 7, text: 'Hi' }
  await call('github.comment', comment)
  login = 'ada-at-work'
  const sent = starts.length
  await assert.rejects(call('github.comment', comment), {
    line: 'gh is signed in as @ada-at-work now, not as @ada. Nothing was sent.',
  })
  // After the switch only the question of who is signed in ran; the comment itself never reached
  // gh.
  assert.deepEqual(starts.slice(sent), ['user'])
})

// Rows two and four each fit two patterns and so pin their order: a 404 wins over "rate limit",
// and "rate limit" wins over a plain 403.
for (const [said, line, status, why] of [
  ['gh: Not Found (HTTP 404)', '#7 in a/b isn’t on GitHub, or your account can’t see it.', 404],
  ['HTTP 404: rate limit', '#7 in a/b isn’t on GitHub, or your account can’t see it.', 404],
  ['To get started, run: gh auth login', 'GitHub stopped taking the key.', 403],
  ['HTTP 403: API rate limit exceeded', 'GitHub asked us to slow down.', 429, 'a slow-down first'],
  ['HTTP 403: Resource not accessible', 'GitHub didn’t allow that.', 403],
  ['dial tcp: no such host', 'GitHub didn’t answer.', 502],
] as const) {
  test(`gh fails with “${said}”${why ? `: ${why}` : ''}`, () => {
    const error = ghFailed(kit, { code: 1, out: '', err: said }, '#7 in a/b')
    assert.deepEqual({ line: error.line, status: error.status }, { line, status })
  })
}

// A reset 9 seconds ago gives -9, raised to 1. A `retry-after` of 0 counts as not given, and the
// 429 alone then gives 0.
for (const [status, headers, wait, why] of [
  [403, { 'x-ratelimit-remaining': '0', 'x-ratelimit-reset': NOW / 1000 + 90 }, 90, 'none left'],
  [403, { 'x-ratelimit-remaining': '0', 'x-ratelimit-reset': NOW / 1000 - 9 }, 1, 'just over'],
  [403, { 'x-ratelimit-remaining': '0' }, 60, 'until when isn’t said'],
  [429, { 'retry-after': '0' }, 0, 'soon'],
  [403, {}, undefined, 'a refusal, which waiting doesn’t mend'],
  [500, { 'retry-after': '9' }, undefined, 'no refusal'],
] as const) {
  test(`a ${status} waits ${wait}: ${why}`, () => {
    const entries = Object.entries(headers).map(([name, value]) => [name, String(value)])
    const response = new Response('', { status, headers: Object.fromEntries(entries) })
    assert.equal(rateLimitWait(response, NOW), wait)
  })
}

// The refusal has no rate limit headers, so only its words can turn the 403 into a 429.
test('too many requests at once aren’t a missing right to read notifications', async (t) => {
  const message = 'You have exceeded a secondary rate limit.'
  const { services } = await testConnector(t, FOLDER, {
    service: ({ url }) =>
      url.includes('/notifications')
        ? Response.json({ message }, { status: 403 })
        : Response.json(url.endsWith('/user') ? { login: 'ada' } : { items: [] }),
  })
  await assert.rejects(services.items('github', undefined, NOW - 60_000), { status: 429 })
})

test('a key is checked by whose it is; its repositories may fail', async () => {
  // Each check answers `/user` alike and varies only the repositories.
  const check = (repos: () => Response) =>
    look(
      { token: 'a-key' },
      {
        now: NOW,
        f: async (url) =>
          String(url).endsWith('/user') ? Response.json({ login: 'ada' }) : repos(),
      },
    )
  const account = { ok: true, who: '@ada', account: 'ada' }
  // A full page of 100 may have more behind it, hence the plus sign.
  const many = Array(100).fill({})
  assert.deepEqual(await check(() => Response.json([{}])), {
    ...account,
    seen: 'We can see 1 repository.',
  })
  assert.equal((await check(() => Response.json(many))).seen, 'We can see 100+ repositories.')
  assert.deepEqual(await check(() => new Response('', { status: 500 })), account)
})
