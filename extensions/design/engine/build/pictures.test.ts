import assert from 'node:assert/strict'
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { hasChrome } from '#packages/engine'
import { makeDesign } from '../life/layout.ts'
import { closeRenderer } from '../pictures/chrome.ts'
import { dirOf } from '../store/folders.ts'
import { testDesign } from '../test-design.ts'
import { writeIn } from '../test-folder.ts'
import { BUILD_DIR, buildPictures } from './pictures.ts'

const skip = hasChrome() ? false : 'no Chrome here: npm test brings one'

test('the pictures of the latest pick alone lie in the folder, tall ones in parts', {
  skip,
}, async (t) => {
  const { here } = await testDesign(t)
  t.after(() => here(closeRenderer))
  const project = here(() => makeDesign({ name: 'Shop', targets: ['desktop', 'mobile'] }))
  const dir = here(() => dirOf(project))
  const screen = (height: number) =>
    `export default () => <main style={{ height: ${height}, background: 'red' }} />`
  writeIn(dir, 'src/screens/Home.tsx', screen(3500))
  writeIn(dir, 'src/screens/Pay.tsx', screen(100))
  writeIn(dir, 'src/screens/Broken.tsx', 'export default () => { throw new Error("no") }')
  writeFileSync(join(dir, '.gitignore'), 'dist/')

  const pictureSets = here(() => [
    buildPictures(project),
    buildPictures(project, { targets: ['mobile'], screens: ['home'] }),
  ])
  const [all = [], last = []] = await Promise.all(pictureSets)
  assert.deepEqual(
    all.map(({ n, name, target, part }) => `${n} ${name} ${target} ${part?.k}/${part?.of}`),
    [
      '1 Home desktop 1/3',
      '2 Home desktop 2/3',
      '3 Home desktop 3/3',
      '4 Pay desktop undefined/undefined',
      '5 Home mobile 1/3',
      '6 Home mobile 2/3',
      '7 Home mobile 3/3',
      '8 Pay mobile undefined/undefined',
    ],
  )
  const files = last.map(({ rel }) => rel.slice(BUILD_DIR.length + 1))
  assert.deepEqual(files, ['1-home-mobile.png', '2-home-mobile.png', '3-home-mobile.png'])
  assert.deepEqual(readdirSync(join(dir, BUILD_DIR)).sort(), files)
  assert.equal(readFileSync(join(dir, '.gitignore'), 'utf8'), 'dist/\n.design/\n')
})
