import assert from 'node:assert/strict'
import { test } from 'node:test'
import { isDoorPicture, linkTarget } from './link-target.ts'

for (const [href, leads] of [
  ['https://x.example/a?b#c', { address: 'https://x.example/a?b#c' }],
  ['mailto:ann@x.example', { address: 'mailto:ann@x.example' }],
  ['#/chat/1', { place: '#/chat/1' }],
  ['javascript:alert(1)', undefined],
  [' javascript:alert(1)', undefined],
  ['data:text/html,<script>', undefined],
  ['file:///etc/passwd', undefined],
  ['//x.example', undefined],
  ['https://', undefined],
] as const) {
  test(`a link to ${href}`, () => assert.deepEqual(linkTarget(href), leads))
}

for (const [href, loads] of [
  ['/design/shot/1/home', true],
  ['/design/files/1/pictures/a%20b.png', true],
  ['//x.example/a.png', false],
  ['/\\x.example/a.png', false],
  ['/openrouter/callback?code=1', false],
  ['https://x.example/a.png', false],
] as const) {
  test(`a picture at ${href} ${loads ? 'loads' : 'doesn’t load'}`, () => {
    assert.equal(isDoorPicture(href), loads)
  })
}
