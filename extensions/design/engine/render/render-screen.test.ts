import assert from 'node:assert/strict'
import { symlinkSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { testFolder, writeIn } from '../test-folder.ts'
import type { RenderOptions } from '../types/rendering.ts'
import { bundleOf } from './bundles.ts'
import { firstLine } from './failure-words.ts'
import { renderScreen } from './render-screen.ts'
import { testRenderer } from './test-renderer.ts'

const HOME = 'export default () => <p>Home</p>'

/** What stands in the page’s root. */
function contentOf(html: string) {
  return /<div id="root">(.*)<\/div>\n<\/body>/s.exec(html)?.[1]
}

test('a screen is a page of its target with the design’s styles, each element marked', async (t) => {
  const dir = testFolder(t, {
    'design.json': JSON.stringify({
      targets: ['desktop', 'phone-app'],
      screens: [{ id: 'home', direction: 'rtl' }],
    }),
    'src/fonts.css': '@font-face { src: url("../fonts/a.woff2") }',
    'src/tokens.css': ':root { --a: "</style><script>alert(1)</script>" }',
    'src/screens/Home.tsx': `import { Card } from '../components/Card'
import './Home.css'
export default function Home({ state }) {
  return <main><i>é😀</i><Card title="Tea" big onOpen={() => {}} style={{}}>{state} {2}</Card></main>
}`,
    'src/screens/Home.css': 'main { color: red }',
    'src/components/Card.tsx': `import { Box } from './Box'
export function Card({ title, children }) { return <Box><h2>{title}</h2>{children}</Box> }`,
    'src/components/Box.tsx': 'export const Box = ({ children }) => <section>{children}</section>',
    'src/components/Box.phone-app.tsx': 'export const Box = ({ children }) => <ul>{children}</ul>',
  })
  symlinkSync(join(testFolder(t, { key: 'a secret' }), 'key'), join(dir, 'src/base.css'))
  const inRenderer = testRenderer(t)
  const render = (options: RenderOptions) => inRenderer(() => renderScreen(dir, 'home', options))

  const { html } = await render({ title: 'A <b>', state: 'empty', theme: 'dark' })
  assert.match(
    html,
    /^<!doctype html>\n<html lang="ar" dir="rtl" data-theme="dark" data-target="desktop">/,
  )
  assert.match(html, /<title>A &lt;b&gt;<\/title>/)
  assert.match(html, /url\("\.\/fonts\/a.woff2"\).*<\/style>\n<style>.*main \{\s+color: red/s)
  assert.doesNotMatch(html, /<\/style><script|a secret/)
  assert.equal(
    contentOf(html),
    '<main data-at="screens/Home.tsx:4:10"><i data-at="screens/Home.tsx:4:16">é😀</i>' +
      '<section data-c="Box" data-cp="{}"><h2>Tea</h2>empty 2</section></main>',
  )

  const phone = await render({ target: 'phone-app' })
  assert.match(phone.html, /--safe-top:47px/)
  assert.match(contentOf(phone.html) ?? '', /<ul data-c="Box"/)
})

test('a component’s outermost element knows its use in the screen', async (t) => {
  const dir = testFolder(t, {
    'src/screens/Home.tsx': `import { Tag } from '../components/Tag'
export default () => <Tag kind="new" count={2} on={false} className="x" more={[1]}>{'a'}{1}</Tag>`,
    'src/components/Tag.tsx': 'export const Tag = ({ children }) => <b>{children}</b>',
  })
  const { html } = await testRenderer(t)(() => renderScreen(dir, 'home'))
  const props = '{"kind":"new","count":2,"on":false,"children":"a1"}'.replaceAll('"', '&quot;')
  assert.equal(
    contentOf(html),
    `<b data-c="Tag" data-cp="${props}" data-at="screens/Home.tsx:2:22">a1</b>`,
  )
})

const TOO_MUCH = 'didn’t draw: it draws more than a page can hold.'

/** Each paragraph opens all elements again that the first left unclosed. */
const MULTIPLIED = `'<p>' + Array.from({ length: 5000 }, (_, i) => '<b a' + i + '>').join('') + '</p>'
  + '<p>x</p>'.repeat(5000)`

const FAILING: Record<string, { source: string; error: string; more?: object }> = {
  imports: {
    source: `import './a'; import './b'; import './b.css'; import '../components/Old'; import './c'`,
    error:
      'didn’t build: it imports ./a, which isn’t in the design.\nIt imports ./b, which isn’t in the design.\nIt imports ./b.css, which isn’t in the design.\nAnd 2 more.',
    more: { unbuilt: true },
  },
  component: {
    source: `import { Card } from '../components/Card'; export default () => <Card />`,
    error: 'didn’t build: Card imports ./Gone, which isn’t in the design.',
    more: { detail: 'src/components/Card.tsx:1: Could not resolve "./Gone"' },
  },
  start: { source: `window.title = 'x'; ${HOME}`, error: 'didn’t draw: window is not defined' },
  nothing: {
    source: 'export const title = "Home"',
    error: 'didn’t draw: The screen has no default export.',
  },
  throws: {
    source: `export default () => { throw new Error('no tea\\n\\nat all') }`,
    error: 'didn’t draw: no tea\n\nat all',
    more: { reason: 'no tea' },
  },
  react: {
    source: 'export default () => <p>{{ tea: 1 }}</p>',
    error:
      'didn’t draw: React says: Objects are not valid as a React child (found: object with keys {tea}). If you meant to render a collection of children, use an array instead.',
  },
  waits: {
    source: `import { use } from 'react'
      const never = new Promise(() => {}); export default () => use(never)`,
    error:
      'didn’t draw: a part of it waits for something to load (React.lazy, use() or a promise) that never came. A still picture can’t wait: import that part directly, or give it its data at once.',
  },
  odd: { source: `throw null; ${HOME}`, error: 'didn’t draw: null' },
  quotes: {
    source: `export default () => <p dangerouslySetInnerHTML={{ __html: '"'.repeat(1e7) }} />`,
    error: TOO_MUCH,
  },
  long: { source: 'export default () => <p>{"x".repeat(2e7)}</p>', error: TOO_MUCH },
  full: {
    source: 'export default () => <p dangerouslySetInnerHTML={{ __html: "<b>".repeat(3e5) }} />',
    error: TOO_MUCH,
  },
  multiplied: {
    source: `const art = ${MULTIPLIED}
      export default () => <p dangerouslySetInnerHTML={{ __html: art }} />`,
    error: TOO_MUCH,
  },
}

test('a screen that fails says why, and no other fails with it', async (t) => {
  const dir = testFolder(t, {
    'src/screens/Home.tsx': HOME,
    'src/components/Card.tsx': `import './Gone'; export const Card = () => <b />`,
  })
  for (const [id, { source }] of Object.entries(FAILING)) {
    writeIn(dir, `src/screens/${id}.tsx`, source)
  }
  const inRenderer = testRenderer(t)
  for (const [id, { error, more = {} }] of Object.entries(FAILING)) {
    await t.test(id, async () => {
      const page = await inRenderer(() => renderScreen(dir, id, { title: 'Tea' }))
      assert.partialDeepStrictEqual(page, { error: `Tea ${error}`, ...more })
      assert.match(page.html, /<pre/)
    })
  }
  const { html } = await inRenderer(() => renderScreen(dir, 'home'))
  assert.match(html, /Home<\/p>/)
})

test('a reason is short, and quickly found', () => {
  const line = `No tea${' '.repeat(1e6)}at all`
  assert.equal(firstLine(`\n ${line}\nNone`), `${line.slice(0, 239)}…`)
})

test('a screen that loops for ever holds up nobody', async (t) => {
  const dir = testFolder(t, {
    'src/screens/Home.tsx': `import { Spin } from '../components/Spin'; export default () => <Spin />`,
    'src/screens/Chain.tsx': `const on = () => { Promise.resolve().then(on) }
      export default () => { on(); return <p /> }`,
    'src/screens/Other.tsx': HOME,
    'src/components/Spin.tsx': 'export function Spin() { for (;;); }',
  })
  const inRenderer = testRenderer(t)
  const render = (screen: string, title?: string) =>
    inRenderer(() => renderScreen(dir, screen, title ? { title } : {}))
  await render('other')

  let ticks = 0
  const ticking = setInterval(() => ticks++, 10)
  const [home, chain, other] = await Promise.all([
    render('home', 'Home'),
    render('chain', 'Chain'),
    render('other'),
  ])
  clearInterval(ticking)
  const late =
    'didn’t draw: it took more than 2 seconds to draw. Something on it may loop without end.'
  assert.deepEqual([home.error, chain.error], [`Home ${late}`, `Chain ${late}`])
  assert.match(other.html, /Home<\/p>/)
  assert.ok(ticks > 40, `${ticks} ticks in four seconds`)
})

test('a part that loads at once is drawn', async (t) => {
  const dir = testFolder(t, {
    'src/screens/Home.tsx': `import { lazy, use } from 'react'
      const data = Promise.resolve('tea')
      const Part = lazy(() => import('./Part'))
      export default () => <p>{use(data)}<Part /></p>`,
    'src/screens/Part.tsx': 'export default () => <b>Part</b>',
  })
  const { html } = await testRenderer(t)(() => renderScreen(dir, 'home'))
  assert.match(html, /tea<b [^>]*>Part<\/b>/)
})

test('a screen is only on the targets that it has files for', async (t) => {
  const dir = testFolder(t, {
    'design.json': '{ "targets": ["desktop", "phone-app"] }',
    'src/screens/Learn.phone-app.tsx': HOME,
    'src/screens/Empty.tsx': 'export default () => null',
  })
  const inRenderer = testRenderer(t)
  const render = (screen: string, options?: RenderOptions) =>
    inRenderer(() => renderScreen(dir, screen, options))
  assert.equal((await render('learn')).error, 'learn didn’t draw: it isn’t on Desktop.')
  assert.equal((await render('learn', { target: 'phone-app' })).error, undefined)
  assert.equal((await render('none')).error, 'none didn’t draw: There is no screen none.')
  assert.equal((await render('empty')).empty, true)
})

test('nothing of a page runs or moves', async (t) => {
  const dir = testFolder(t, {
    'src/screens/Home.tsx': `const art = '<svg><path onclick=go()></svg><scr<script>ipt>go()</script>'
      export default () => <>
        <video src="./assets/clip.mp4" autoPlay loop muted poster="x.png" />
        <video autoPlay><source src="./assets/new.mp4" /></video>
        <video src="./assets/new.mp4" title="a poster=b" lang=" onerror=go() " />
        <i dangerouslySetInnerHTML={{ __html: art }} />
      </>`,
    'src/screens/Long.tsx': `const art = '<b onclick=go()>Tea</b>'.repeat(1e4)
      export default () => <p dangerouslySetInnerHTML={{ __html: art }} />`,
    '.design/posters/clip.jpg': 'a picture',
  })
  const inRenderer = testRenderer(t)
  const { html, error } = await inRenderer(() => renderScreen(dir, 'home'))
  assert.equal(error, undefined)
  assert.doesNotMatch(html, /<script|onclick|autoplay|loop|x\.png/i)
  assert.match(html, /<video poster="\.\/\.design\/posters\/clip\.jpg" preload="none"[^>]* muted/)
  assert.match(html, /<video preload="metadata"[^>]*><source/)
  assert.match(html, / title="a poster=b" lang=" onerror=go\(\) "/)
  const long = await inRenderer(() => renderScreen(dir, 'long'))
  assert.match(long.html, /<p [^>]+>(<b>Tea<\/b>){10000}<\/p>/)
})

test('a family that doesn’t start says so until it is mended', async (t) => {
  const dir = testFolder(t, {
    'src/screens/Home.tsx': HOME,
    'src/components/Card.tsx': 'undefined.card; export const Card = () => <b />',
  })
  const inRenderer = testRenderer(t)
  const { evalError } = await inRenderer(() => bundleOf(dir, 'desktop'))
  assert.match(evalError ?? '', /^The design didn’t start: Cannot read properties of undefined/)
  const { error } = await inRenderer(() => renderScreen(dir, 'none'))
  assert.equal(error, evalError)
  writeIn(dir, 'src/components/Card.tsx', 'export const Card = () => <b />')
  assert.equal((await inRenderer(() => bundleOf(dir, 'desktop'))).evalError, undefined)
})
