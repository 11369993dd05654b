import assert from 'node:assert/strict'
import { test } from 'node:test'
import { readable } from './readable.ts'

const LONG = 'Tea. '.repeat(100).trim()

for (const [why, html, text, title = ''] of [
  [
    'a page in words',
    '<TITLE lang=en>Prices &amp;\n more</TITLE><nav>x</nav><p>Tea , 3</p>\r\n\r\n\r\n<p>Milk<br/>2 < 3',
    'Tea, 3\n\nMilk\n2 < 3',
    'Prices & more',
  ],
  ['scripts and comments go', 'a<!-- <p> --><Script>if (a < b) "</p>"</SCRIPT >b', 'a b'],
  ['an inner end ends an outer part', 'a<nav>b<nav>c</nav>d</nav>e', 'a d e'],
  ['what never ends stays', 'a <head><p>b <!-- c', 'a\nb <!-- c'],
  ['a long article is the page', `x<article>${LONG}!</article>y`, `${LONG}!`],
  ['a short one isn’t', 'x<article>Tea</article><main>Milk</main>', 'x\nTea\n\nMilk'],
  ['references are read once', '&amp;lt; &NBSP;&#8364;&#x20ac; &eacute;', '&lt; €€ &eacute;'],
  ['no character has that number', '&#0;&#x110000;&#9999999999;', '&#0;&#x110000;&#9999999999;'],
] as const) {
  test(`readable: ${why}`, () => assert.deepEqual(readable(html), { title, text }))
}

test('a page made to hold up the engine is read at once', () => {
  const start = performance.now()
  for (const piece of ['<', '<a', '<nav ', '<title', '<!--', '</article ', '&#x', '<article><b ']) {
    readable(piece.repeat(3_000_000 / piece.length))
  }
  // Seconds for them all; with one pattern that backtracks, hours.
  assert(performance.now() - start < 60_000)
})
