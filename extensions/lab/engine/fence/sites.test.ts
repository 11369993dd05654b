import assert from 'node:assert/strict'
import { test } from 'node:test'
import { siteNames } from './sites.ts'

for (const [words, sites, why] of [
  [undefined, [], 'nothing names none'],
  ['*.Site.test.', ['site.test'], 'one word is a list of one'],
  [['https://a.test:8080/x', 'a.test', 'b.test'], ['a.test', 'b.test'], 'each site once'],
  [
    ['localhost', '127.0.0.1', '10.1', 'two words', 7],
    [],
    'this computer and its network are no sites',
  ],
  [' A release from GitHub ', ['github.com', 'githubusercontent.com'], 'its files lie elsewhere'],
  [
    'HTTPS://API.GitHub.com/repos/a/b',
    ['api.github.com', 'github.com', 'githubusercontent.com'],
    'so do those of a host below it',
  ],
] as const) {
  test(`sites in ${JSON.stringify(words)}: ${why}`, () => assert.deepEqual(siteNames(words), sites))
}
