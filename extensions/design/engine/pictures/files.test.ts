import assert from 'node:assert/strict'
import { writeFileSync } from 'node:fs'
import { type TestContext, test } from 'node:test'
import { hasChrome } from '#packages/engine'
import { dirOf } from '../store/folders.ts'
import { newProject } from '../store/projects.ts'
import { testDesign } from '../test-design.ts'
import { writeIn } from '../test-folder.ts'
import type { OldPage } from '../types/rows.ts'
import { closeRenderer } from './chrome.ts'
import { pageShot, svgShot } from './files.ts'

const skip = hasChrome() ? false : 'no Chrome here: npm test brings one'

/** A design’s folder with these files, and what is asked within its engine. */
async function folder(t: TestContext, files: Record<string, string>) {
  const { here } = await testDesign(t)
  t.after(() => here(closeRenderer))
  const project = here(() => newProject({ name: 'Shop' }))
  const dir = here(() => dirOf(project))
  for (const [path, text] of Object.entries(files)) writeIn(dir, path, text)
  return { project, dir, here }
}

const square = (colour: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 10 10"><rect width="10" height="10" fill="${colour}"/></svg>`

test('a drawing is pictured once for each look it has', { skip }, async (t) => {
  const { project, dir, here } = await folder(t, { 'logo.svg': square('red') })
  const shot = (theme?: 'dark') => here(() => svgShot(project, 'logo.svg', { theme }))

  // Asked for twice at once, it is taken once.
  const [first, same] = await Promise.all([shot(), shot()])
  assert.ok(first && same && first.png === same.png)
  const again = await shot()
  assert.deepEqual({ fresh: again?.fresh, rev: again?.rev }, { fresh: false, rev: first.rev })
  assert.deepEqual(again?.png, first.png)
  writeFileSync(first.file, '')
  assert.deepEqual((await shot())?.png, first.png)

  const dark = await shot('dark')
  writeIn(dir, 'logo.svg', square('blue'))
  const changed = await shot()
  assert.equal(new Set([first, dark, changed].map((one) => one?.rev)).size, 3)
  assert.equal(await here(() => svgShot(project, 'gone.svg')), undefined)
})

test('a page from before shows an asset’s new contents', { skip }, async (t) => {
  const { project, dir, here } = await folder(t, {
    'home.html': '<!doctype html><img src="assets/hero.svg">',
    'assets/hero.svg': square('red'),
    'assets/other.svg': square('red'),
  })
  const page: OldPage = {
    id: 'p1',
    project: project.id,
    page: 'home',
    file: 'home',
    name: 'Home',
    about: '',
    state: 'review',
    order: 0,
    sizes: [],
    version: 0,
  }
  const shot = () => here(() => pageShot(project, page, 'phone'))
  const first = await shot()
  writeIn(dir, 'assets/other.svg', square('blue'))
  assert.equal((await shot())?.fresh, false)
  writeIn(dir, 'assets/hero.svg', square('blue'))
  const changed = await shot()
  assert.ok(first && changed?.fresh)
  assert.notDeepEqual(changed.png, first.png)

  writeIn(dir, 'assets/hero.svg', square('lime'))
  const waiting = shot()
  writeIn(dir, 'assets/hero.svg', square('cyan'))
  const cyan = await waiting
  assert.equal((await shot())?.rev, cyan?.rev)
  writeIn(dir, 'assets/hero.svg', square('lime'))
  assert.notDeepEqual((await shot())?.png, cyan?.png)
  assert.equal(await here(() => pageShot(project, { ...page, file: 'gone' })), undefined)
})
