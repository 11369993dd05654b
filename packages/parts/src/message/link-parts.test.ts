import assert from 'node:assert/strict'
import { test } from 'node:test'
import { linkParts } from './link-parts.ts'

for (const [text, links] of [
  [
    'See https://a.example/b?c=1, then (https://d.example/e).',
    ['https://a.example/b?c=1', 'https://d.example/e'],
  ],
  ['https://a.example/wiki/Tea_(drink)', ['https://a.example/wiki/Tea_(drink)']],
  ['https://a.example/1\nhttps://a.example/2!', ['https://a.example/1', 'https://a.example/2']],
  ['javascript:alert(1) and https://', []],
  ['https://a.example/\u202egnp.exe', ['https://a.example/']],
] as const) {
  test(`links in ${JSON.stringify(text)}`, () => {
    const parts = linkParts(text)
    assert.deepEqual(
      parts.flatMap(({ link }) => link ?? []),
      links,
    )
    assert.equal(parts.map((part) => part.text).join(''), text)
  })
}
