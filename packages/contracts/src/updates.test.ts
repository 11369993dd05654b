import assert from 'node:assert/strict'
import { test } from 'node:test'
import { compareVersions, feedLink, readUpdateFeed, scalar, sitePage } from './updates.ts'

for (const [place, link] of [
  [{ platform: 'darwin', arch: 'x64' }, 'https://downloads.thetessary.example/latest-mac.yml'],
  [{ platform: 'win32', arch: 'x64' }, 'https://downloads.thetessary.example/latest.yml'],
  [{ platform: 'linux', arch: 'x64' }, 'https://downloads.thetessary.example/latest-linux.yml'],
  [
    { platform: 'linux', arch: 'arm64', env: { TESSARY_UPDATE_FEED: ' ' } },
    'https://downloads.thetessary.example/latest-linux-arm64.yml',
  ],
  [{ env: { TESSARY_UPDATE_FEED: ' http://a:8080/b/c.yml ' } }, 'http://a:8080/b/c.yml'],
] as const) {
  test(`the feed’s address: ${link}`, () => assert.equal(feedLink(place), link))
}

test('a feed’s page is its site’s', () => {
  const pages = ['http://a:8080/b/c.yml', 'feed.yml', 'file:///feed.yml'].map(sitePage)
  const home = 'https://thetessary.example/'
  assert.deepEqual(pages, ['http://a:8080/', home, home])
})

for (const [raw, text] of [
  ['1.4.2 \t # x # y', '1.4.2'],
  ['a#b', 'a#b'],
  ["'it''s'", "it's"],
  ["'1.4.2' # x", "'1.4.2'"],
  ['"a\\nb \\"c\\" \\\\"', 'a\nb "c" \\'],
  ['"', '"'],
] as const) {
  test(`the value of ${raw}`, () => assert.equal(scalar(raw), text))
}

const feed = (version: string, notes = '', signed = false) => ({ version, notes, signed })
for (const [text, read] of [
  ['version: 1.4.2', feed('1.4.2')],
  ['version: "1.4.2"\r\nsigned: \'true\'\r\n', feed('1.4.2', '', true)],
  [
    'version: 1.4.2\nsigned: True\nfiles:\n  - url: x\nversion: 01.5.0-rc.1+7',
    feed('01.5.0-rc.1+7'),
  ],
  [
    'releaseNotes: |-\n    First\n    second\n\n\tthird\n\n\nversion: 1.0.0\nsigned: true',
    feed('1.0.0', 'First\n  second\n\n\tthird', true),
  ],
  ['releaseNotes: |2\n  Lost\nversion: 1.0.0', feed('1.0.0', '|2')],
  ['releaseNotes:\n  Lost\nversion: 1.0.0', feed('1.0.0')],
  [
    'releaseNotes: >\n  All that\n  follows\nversion: 1.0.0\nreleaseNotes: Last',
    feed('1.0.0', 'Last'),
  ],
  ["version: '1.4.2' # x", undefined],
  ['version: v1.4.2', undefined],
  ['version: 1.4', undefined],
  ['version: 1.4.2 out', undefined],
  ['version:1.4.2', undefined],
  ['Version: 1.4.2\n version: 1.4.2', undefined],
  ['<html>', undefined],
] as const) {
  test(`the feed ${JSON.stringify(text)}`, () => assert.deepEqual(readUpdateFeed(text), read))
}

test('versions in their order, each way', () => {
  const inOrder = [
    ...['1.0.0-Z', '1.0.0-alpha', '1.0.0-alpha.1', '1.0.0-alpha.beta', '1.0.0-beta'],
    ...['1.0.0-beta.01', '1.0.0-beta.1', '1.0.0-beta.2', '1.0.0-beta.11', '1.0.0-rc'],
    ...['1.0.0-rc.1', '1.0.0-rc-1', '1.0.0', '1.0.1', '1.2.9', '1.2.10+7', '2.0.0'],
  ]
  for (const [n, a] of inOrder.entries()) {
    for (const [m, b] of inOrder.entries()) {
      assert.equal(compareVersions(a, b), Math.sign(n - m), `${a} and ${b}`)
    }
  }
  assert.equal(compareVersions('1.2.3+5', '1.2.3+7'), 0)
})
