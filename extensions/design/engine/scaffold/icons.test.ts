import assert from 'node:assert/strict'
import { readFileSync, symlinkSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { testFolder } from '../test-folder.ts'
import { cleanSvg } from './clean-svg.ts'
import { writeIcons } from './icons-file.ts'
import { mirrors } from './mirrors.ts'
import { withOwnIds } from './own-ids.ts'
import { svgParts } from './svg-parts.ts'

test('the gradients of two icons stay apart', () => {
  const svg =
    '<svg viewBox="0 0 1 1"><linearGradient id="a"/><path fill="url(#a)" stroke="#a" d="M0 0"/><use href="#a"/></svg>'
  assert.equal(
    withOwnIds(svg, 'yours-cup'),
    svg
      .replace('id="a"', 'id="yours-cup-a"')
      .replace('url(#a)', 'url(#yours-cup-a)')
      .replace('href="#a"', 'href="#yours-cup-a"'),
  )
})

test('the icon file holds what the sources name', (t) => {
  const dir = testFolder(t, {
    'src/screens/Home.tsx': `<Icon name="lucide/arrow-left" /><Icon name={'yours/my-icon'} /> lucide/heart`,
    'src/data/menu.json': '{ "icon": "tabler/heart", "other": "text/heart" }',
    'icons/My Icon!.SVG': '<svg viewBox="0 0 8 8"><path d="M0 0"/></svg>',
    'icons/Notes.svg': 'no drawing',
    'icons/A folder.svg/notes.txt': '',
  })
  symlinkSync('nowhere.svg', join(dir, 'icons/Gone.svg'))
  assert.deepEqual(writeIcons(dir, ['lucide', 'unknown']), ['tabler/heart'])
  const rows = readFileSync(join(dir, 'src/icons.tsx'), 'utf8').match(/^ {2}"[\w-]+\/.*$/gm)
  assert.equal(rows?.length, 2)
  assert.match(rows[0] ?? '', /^ {2}"lucide\/arrow-left": \[\{.*\}, "<path .*\/>", 1\],$/)
  assert.equal(
    rows[1],
    String.raw`  "yours/my-icon": [{"viewBox":"0 0 8 8"}, "<path d=\"M0 0\"/>"],`,
  )

  const list = readFileSync(join(dir, '.design/icons.txt'), 'utf8').trimEnd().split('\n')
  assert.ok(list.includes('lucide/heart') && !list.includes('tabler/heart'))
  assert.equal(list.at(-1), 'yours/my-icon')
  // Were the icon file read too, its own example would be in use.
  assert.deepEqual(writeIcons(dir, []), ['lucide/arrow-left', 'tabler/heart'])
})

test('icons that point the way', () => {
  const names = ['arrow-left', 'arrow-up-right', 'corner-down-right', 'send-horizontal', 'logout']
  assert.deepEqual(
    names.filter((name) => !mirrors(`lucide/${name}`)),
    [],
  )
  const others = ['arrow-up', 'sender', 'heart', 'copyright']
  assert.deepEqual(
    others.filter((name) => mirrors(`lucide/${name}`)),
    [],
  )
})

const EXPORTED = `<?xml version="1.0"?>
<!-- <svg> --><svg width='48px' height="24" id="Layer_1" class="a" onload="x()"
  xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" xml:space="preserve">
  <title>A mark</title><style>.a { fill: #f00; background: url(//x.test) }</style><sodipodi:view/>
  <use xlink:href="#b"/><a href="//x.test"><path id="b" inkscape:label="B" fill="#000"/></a>
</svg>`

test('an SVG as drawing apps export it', () => {
  const inside = '<use href="#b"/><a><path id="b" fill="currentColor"/></a>'
  assert.equal(cleanSvg(EXPORTED), `<svg viewBox="0 0 48 24"> ${inside} </svg>`)
  const style = '<style>.a { fill: #f00; background: none }</style>'
  assert.equal(
    cleanSvg(EXPORTED, 'art'),
    `<svg viewBox="0 0 48 24" id="Layer_1" class="a"> ${style} ${inside} </svg>`,
  )
  assert.equal(cleanSvg('no drawing'), undefined)
})

test('an icon as React takes it', () => {
  const svg = '<svg viewbox="0 0 8 8" stroke-width="2" style="fill:red"> <g/> </svg>'
  const props = { viewBox: '0 0 8 8', strokeWidth: '2' }
  assert.deepEqual(svgParts(svg), [props, '<g style="fill:red"><g/></g>'])
  assert.deepEqual(svgParts('<p/>'), [{ viewBox: '0 0 24 24' }, ''])
})
