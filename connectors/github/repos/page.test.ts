import assert from 'node:assert/strict'
import { test } from 'node:test'
import { githubPage, repoOf } from './page.ts'

const repo = 'acme/web.js'

for (const [text, page] of [
  ['acme/web.js', { kind: 'repo', repo }],
  [' https://www.GitHub.com/acme/web.js.git ', { kind: 'repo', repo }],
  ['github.com/acme/web.js/pulls/12#top', { kind: 'issue', repo, number: 12 }],
  ['github.com/acme/web.js/issues', { kind: 'repo', repo }],
  ['github.com/acme/web.js/blob/main', { kind: 'repo', repo }],
  [
    'github.com/acme/web.js/blob/main/a%20b/100%.md?plain=1',
    { kind: 'file', repo, ref: 'main', path: 'a b/100%.md' },
  ],
  ['acme/web.js/issues/7', undefined],
  ['example.com/acme/web', undefined],
  ['github.com/../user', undefined],
  ['acme/..', undefined],
  ['acme/..git', undefined],
] as const) {
  test(`${text} is ${JSON.stringify(page)}`, () => assert.deepEqual(githubPage(text), page))
}

test('no other text names a repository', () => {
  assert.throws(() => repoOf('acme/web?x=1'), { status: 400 })
  assert.throws(() => repoOf('web'), { status: 400 })
})
