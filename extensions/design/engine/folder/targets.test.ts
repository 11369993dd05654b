import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import type { TargetId } from '#packages/parts/src/design/devices.ts'
import { deviceHead, frameOf, screenSize } from '../sizes.ts'
import { testFolder, writeIn } from '../test-folder.ts'
import { readDesign } from './design-file.ts'
import {
  fileOn,
  isOn,
  screenFilesOf,
  screensFiles,
  servedBy,
  targetsOfScreen,
} from './screens-files.ts'
import { targetCss } from './target-css.ts'
import { targetOr, writeTarget, writeTargets } from './targets.ts'

const LEARN = 'src/screens/Learn.tsx'
const LEARN_PHONE = 'src/screens/Learn.phone-app.tsx'
const LESSON_PHONE = 'src/screens/Lesson.phone-app.tsx'

test('which file serves which target', (t) => {
  const dir = testFolder(t, { [LEARN]: '', [LEARN_PHONE]: '', [LESSON_PHONE]: '' })
  const targets: TargetId[] = ['desktop', 'mobile', 'phone-app']
  assert.deepEqual(screensFiles(dir), [
    { id: 'learn', base: 'Learn', shared: LEARN, own: { 'phone-app': LEARN_PHONE } },
    { id: 'lesson', base: 'Lesson', own: { 'phone-app': LESSON_PHONE } },
  ])

  const [learn, lesson] = [screenFilesOf(dir, 'learn'), screenFilesOf(dir, 'lesson')]
  assert.ok(learn && lesson)
  assert.deepEqual(
    targets.map((target) => fileOn(learn, target)),
    [LEARN, LEARN, LEARN_PHONE],
  )
  assert.deepEqual(targetsOfScreen(lesson, targets), ['phone-app'])
  assert.equal(isOn(dir, 'lesson', 'desktop'), false)

  for (const [file, served] of [
    [LEARN, ['desktop', 'mobile']],
    ['src/screens/Learn.css', ['desktop', 'mobile']],
    [LEARN_PHONE, ['phone-app']],
    ['src/tokens.css', targets],
  ] as const) {
    assert.deepEqual(servedBy(dir, file, targets), served, file)
  }

  writeIn(dir, 'src/screens/Learn.web.tsx', '')
  assert.deepEqual(servedBy(dir, LEARN, targets), [])
})

test('new targets are in the description and in the styles', (t) => {
  const dir = testFolder(t, { 'design.json': '{"name":"Shop","target":"tablet"}' })
  assert.equal(writeTarget(dir), false, 'a folder without src has no styles')
  writeIn(dir, 'src/main.tsx', '')

  writeTargets(dir, ['mobile', 'desktop'])
  const design = readDesign(dir)
  assert.deepEqual(design.targets, ['mobile', 'desktop'])
  assert.equal(readFileSync(join(dir, 'src/target.css'), 'utf8'), targetCss(['mobile', 'desktop']))
  assert.equal(writeTarget(dir), false)
  assert.deepEqual(
    ['desktop', 'tablet-app', undefined].map((target) => targetOr(design, target)),
    ['desktop', 'mobile', 'mobile'],
  )
})

test('the styles of a website’s targets', () => {
  const [, ...blocks] = targetCss(['mobile', 'desktop']).split('\n\n')
  assert.deepEqual(blocks, [
    `/* Mobile: the website on a phone, 390 × 780, touch. */
:root[data-target="mobile"] {
  --safe-top: 0px;
  --safe-bottom: 0px;
  --safe-left: 0px;
  --safe-right: 0px;
  --tap: 44px;
}`,
    `/* Desktop: the website on a computer, 1440 × 900, mouse. */
:root[data-target="desktop"] {
  --safe-top: 0px;
  --safe-bottom: 0px;
  --safe-left: 0px;
  --safe-right: 0px;
  --tap: 32px;
}
`,
  ])
})

test('every rule of a target is only that target’s', () => {
  const css = targetCss(['phone-app', 'desktop-app'])
  const selectors = [...css.matchAll(/^(.+) \{$/gm)].map(([, selector = '']) => selector)
  assert.ok(selectors.length > 8)
  for (const selector of selectors) {
    // A design’s own `.buy { min-width: 88px }` goes before the least that a finger presses.
    const inside = /^:where\((.+)\)$/.exec(selector)?.[1]
    assert.equal(inside !== undefined, selector.includes('select') || selector.includes('button'))
    // A comma inside :not(…) parts no selectors.
    for (const one of (inside ?? selector).replace(/\([^)]*\)/g, '').split(', ')) {
      assert.match(one, /^:root\[data-target="(?:phone|desktop)-app"\](?: \S+)?$/)
    }
  }
})

test('a screen’s own size goes before its target’s', (t) => {
  const screens = [
    { id: 'home' },
    { id: 'watch', size: { w: 200, h: 240 } },
    { id: 'phone', size: { target: 'phone-app' } },
  ]
  const file = JSON.stringify({ targets: ['desktop', 'phone-app'], screens })
  const dir = testFolder(t, { 'design.json': file })
  const sizes = screens.map(({ id }) => screenSize(readDesign(dir), id))
  assert.deepEqual(sizes, [
    { w: 1440, h: 900, device: 'desktop' },
    { w: 200, h: 240, device: 'desktop' },
    { w: 390, h: 844, device: 'phone-app' },
  ])
  assert.deepEqual(frameOf(dir, 'phone'), { w: 390, h: 844, mobile: true })
  assert.deepEqual(
    sizes.map((size) => deviceHead(size, 'desktop')),
    [
      undefined,
      undefined,
      '<style>:root[data-target="desktop"]{--safe-top:47px;--safe-bottom:34px}</style>',
    ],
  )
})
