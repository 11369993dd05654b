import assert from 'node:assert/strict'
import { test } from 'node:test'
import {
  asTarget,
  chromeBox,
  chromeHtml,
  namesOf,
  splitFile,
  TARGET,
  TARGETS,
  targetChange,
  targetFromWords,
  targetsFromOld,
} from './devices.ts'

for (const [words, targets] of [
  ['A landing page for a bakery', ['desktop', 'mobile']],
  ['a mobile website', ['mobile']],
  ['our site for phones', ['mobile']],
  ['a website and an iPad app', ['desktop', 'mobile', 'tablet-app']],
  ['an iPad app and a website', ['tablet-app', 'desktop', 'mobile']],
  ['a web app', ['desktop', 'mobile']],
  ['an app to water plants', ['phone-app']],
  ['an app for the iPhone', ['phone-app']],
  ['a Mac app for the office', ['desktop-app']],
  ['a logo for our website', undefined],
  ['a logo for our new phone app', undefined],
  ['a landing page for our bakery, then a website', ['desktop', 'mobile']],
  ['happy apparel', undefined],
  ['a dashboard', undefined],
] as const) {
  test(`a request for ${words}`, () => assert.deepEqual(targetFromWords(words), targets))
}

for (const [words, targets] of [
  ['Make a phone app of it.', ['phone-app']],
  ['turn it into an iPad app', ['tablet-app']],
  ['now as a website too', ['desktop', 'mobile']],
  ['a tablet version as well', ['tablet-app']],
  ['Convert everything to  mobile!', ['mobile']],
  ['Rework this for the Mac', ['desktop-app']],
  ['make the buttons bigger', undefined],
  ['make it constructor', undefined],
] as const) {
  test(`a change: ${words}`, () => assert.deepEqual(targetChange(words), targets))
}

test('a long request is read once', () => {
  const started = performance.now()
  assert.equal(targetChange('make a as a '.repeat(40_000)), undefined)
  assert.ok(performance.now() - started < 5_000)
})

for (const [target, sizes, targets] of [
  ['tablet', undefined, ['tablet-app']],
  ['website', ['phone', 'desktop', 'phone'], ['mobile', 'desktop']],
  ['watch', undefined, ['desktop']],
  ['mobile', ['desktop'], ['mobile']],
] as const) {
  test(`an old description for ${target}, ${sizes}`, () => {
    assert.deepEqual(targetsFromOld(target, sizes), targets)
  })
}

test('a function’s words for a target', () => {
  assert.deepEqual(['tablet', 'website', 'phone', 'watch'].map(asTarget), [
    'tablet',
    'desktop',
    'phone-app',
    undefined,
  ])
})

for (const [path, parts] of [
  ['src/screens/NightBake.tablet-app.tsx', { base: 'NightBake', family: 'tablet-app', ext: 'tsx' }],
  ['A.b.web.css', { base: 'A.b', family: 'web', ext: 'css' }],
  ['Learn.ios.tsx', { base: 'Learn.ios', ext: 'tsx' }],
  ['src\\.keep', { base: '.keep', ext: '' }],
] as const) {
  test(`the parts of ${path}`, () => assert.deepEqual(splitFile(path), parts))
}

test('names in a sentence', () => {
  assert.equal(namesOf([]), '')
  assert.equal(namesOf(['desktop', 'mobile']), 'Desktop and Mobile')
  assert.equal(namesOf(TARGETS), 'Desktop, Tablet, Mobile, Phone app, Tablet app and Desktop app')
})

test('each target’s frame', () => {
  const sizes = TARGETS.map((id) => {
    const { chrome, w, h } = TARGET[id]
    const box = chromeBox(chrome, w, h)
    return `${box.w} × ${box.h}`
  })
  assert.deepEqual(sizes, [
    '1440 × 900',
    '834 × 1112',
    '414 × 901',
    '414 × 868',
    '870 × 1230',
    '1282 × 840',
  ])
})

test('what a frame is told is text, never markup', () => {
  const page = chromeHtml({
    chrome: 'window',
    w: 600,
    h: 400,
    src: 'inner.html?a="&b',
    theme: 'dark',
    title: '<b>Shop</b>',
  })
  assert.match(page, /<span>&lt;b&gt;Shop&lt;\/b&gt;<\/span>/)
  assert.match(page, /src="inner\.html\?a=&quot;&amp;b"/)
  assert.match(page, /light-ink/)
})
