import assert from 'node:assert/strict'
import { test } from 'node:test'
import { cleanMarkup, type MarkupKind } from '#packages/markup'

const svg = (inside: string) => `<svg viewBox="0 0 8 8">${inside}</svg>`

const PAGE = '<p title="a > b">Tea &amp; cake<br/>\n<img src=./a.png ><a href="#x">on</a><!-- -->'

for (const [kind, text, left, why] of [
  ['page', PAGE, PAGE, 'what is sound keeps its text'],
  ['page', '<path onclick=x() d="M0 0">', '<path d="M0 0">', 'a handler without quotes'],
  ['page', `<svg/onload=x()><g/></svg>`, '<svg/ ><g/></svg>', 'a handler behind a stroke'],
  ['page', '<p a="1"onclick="x"id="2">', '<p a="1" id="2">', 'one between two attributes'],
  ['page', '<p onclick=1 onclick=2>', '<p>', 'one behind its twin'],
  ['page', 'a<script>"</p>"</script >b', 'ab', 'a script'],
  [
    'page',
    '<scr<script></script>ipt>x()</script>',
    '<scr&lt;script></script>ipt>x()</script>',
    'nested',
  ],
  [
    'page',
    '<textarea>a <b c</textarea><title><p onclick=x()></title>',
    '<textarea>a &lt;b c</textarea><title>&lt;p onclick=x()></title>',
    'tags that are text',
  ],
  ['page', '<a href=" java\nscript:x()">a</a>', '<a>a</a>', 'an address that runs'],
  ['page', '<a href="&#106;avascript:x()">a</a>', '<a>a</a>', 'one in references'],
  ['page', '<iframe src="a.html" srcdoc="b">', '<iframe>', 'another document'],
  ['page', '<base href="//x.test/">', '<base>', 'where later scripts would come from'],
  [
    'page',
    '<svg><set attributeName="href" to="javascript:x()"/></svg>',
    '<svg><set to="javascript:x()"/></svg>',
    'an animated address',
  ],
  ['page', '<b>a</b><img onerror="x()" ', '<b>a</b>', 'a tag that the page behind it would end'],
  ['page', '<body><body onload=x()>', '<body><body>', 'an attribute that joins an earlier element'],
  ['drawing', `Here: ${svg('<g/>')} Enjoy!`, svg('<g/>'), 'words around a drawing'],
  ['drawing', 'No drawing', '', 'no drawing'],
  [
    'drawing',
    svg('<x:script>1</x:script><foreignObject><p>a</p></foreignObject>'),
    svg(''),
    'prefixed',
  ],
  [
    'drawing',
    svg('<a y:href=//x.test><g/></a><use href="#a"/>'),
    svg('<a><g/></a><use href="#a"/>'),
    'links out',
  ],
  [
    'drawing',
    svg('<image xlink:href="data:image/png;base64,AA=="/>'),
    svg('<image xlink:href="data:image/png;base64,AA=="/>'),
    'a picture in it',
  ],
  [
    'drawing',
    svg('<g fill="url(#g)" stroke="u&#114;l(//x.test)"/>'),
    svg('<g fill="url(#g)" stroke="none"/>'),
    'paints',
  ],
  [
    'drawing',
    svg('<style><![CDATA[@import "a;b";g>a{fill:\\75rl(data:x)}]]></style>'),
    svg('<style>g&gt;a{fill:none}</style>'),
    'styles',
  ],
  [
    'art',
    svg('<style>@font-face{src:url(data:font/woff2;base64,AA)}</style>'),
    svg('<style>@font-face{src:url(data:font/woff2;base64,AA)}</style>'),
    'a font in it',
  ],
  ['drawing', svg('<?x <script>?><!-- > <g onload="x()"/>--><g/>'), svg('?><g/>'), 'notes'],
] as const satisfies [MarkupKind, string, string, string][]) {
  test(`${kind}, ${why}: ${text}`, () => assert.equal(cleanMarkup(text, kind), left))
}

/** A browser may take the tag in a title, a comment or a style for one where we don’t, and the other way round. */
for (const hidden of [
  '<select><style><a title="</style><img src onerror=x()>"></select>',
  '<select><style><!--</style><img src onerror=x()>--></select>',
  '<noscript><p title="</noscript><img src onerror=x()>">',
  '<svg><title><style><a id="</style><img src onerror=x()>"></svg>',
  '<math><mtext><table><mglyph><style><math><img src onerror=x()></style></math>',
  '<![CDATA[<plaintext><img src onerror=x()>',
  '<svg></svg><style><a title="</style><img src onerror=x()>"></a></svg>',
]) {
  for (const kind of ['page', 'drawing'] as const) {
    test(`no way of reading finds a handler, ${kind}: ${hidden}`, () => {
      assert.doesNotMatch(cleanMarkup(hidden, kind), /<[^>]*onerror/)
    })
  }
}

test('markup that a page would make millions of elements of is left out', () => {
  const unclosed = Array.from({ length: 5000 }, (_, i) => `<b a${i}>`).join('')
  const growing = `<p>${unclosed}</p>${'<p>x</p>'.repeat(5000)}`
  assert.deepEqual([cleanMarkup(growing), cleanMarkup(svg(growing), 'art')], ['', ''])

  const long = '<p class="a">Tea and <b>cake</b></p>'.repeat(20_000)
  assert.equal(cleanMarkup(long), long)
})
