import assert from 'node:assert/strict'
import { readdirSync, rmSync } from 'node:fs'
import { type TestContext, test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { hasChrome } from '#packages/engine'
import { writeTargets } from '../folder/targets.ts'
import { commit } from '../git/commit.ts'
import { init } from '../git/git.ts'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { newProject, patch } from '../store/projects.ts'
import { screenKey } from '../store/rows.ts'
import { noGit, testDesign } from '../test-design.ts'
import { writeIn } from '../test-folder.ts'
import type { ScreenRow } from '../types/rows.ts'
import { closeRenderer } from './chrome.ts'
import { drawErrorOf, pictureRev } from './marks.ts'
import { deviceShot, screenPdf, screenShot } from './screens.ts'
import { sourceRev } from './source.ts'

const skip = hasChrome() ? false : 'no Chrome here: npm test brings one'

const HOME = 'src/screens/Home.tsx'
const BROKEN = `export default function Home() { throw new Error('No tea') }`

const home = (height: number, colour = 'red') =>
  `export default function Home() { return <main style={{ height: ${height}, background: '${colour}' }} /> }`

/** A design for phones and desktops with one screen. */
async function shop(t: TestContext, source = home(100)) {
  const { here, e } = await testDesign(t)
  t.after(() => here(closeRenderer))
  const project = here(() => newProject({ name: 'Shop' }))
  const dir = here(() => dirOf(project))
  writeIn(dir, HOME, source)
  writeIn(dir, 'src/base.css', 'body { margin: 0 }')
  writeTargets(dir, ['phone-app', 'desktop'])
  const id = screenKey(project.id, 'home')
  here(() => design().screens.put({ id, project: project.id, screen: 'home' } as ScreenRow))
  return {
    e,
    here,
    project,
    dir,
    row: () => here(() => design().screens.get(id)) as ScreenRow,
    shot: (options = {}) => here(() => screenShot(project, 'home', { title: 'Home', ...options })),
  }
}

/** What is pictured lies in the folder meanwhile. */
const pagesLeft = (dir: string) => readdirSync(dir).filter((name) => name.startsWith('.shot'))

const sizeOf = (png?: Buffer) => png && { w: png.readUInt32BE(16), h: png.readUInt32BE(20) }

test('a screen is pictured once, down to 12,000 pixels', { skip }, async (t) => {
  const { shot, row, here, project, dir } = await shop(t, home(20_000))
  const first = await shot()
  assert.deepEqual(sizeOf(first?.png), { w: 390, h: 12_000 })
  const again = await shot()
  assert.deepEqual({ rev: again?.rev, fresh: again?.fresh }, { rev: first?.rev, fresh: false })
  assert.equal(
    pictureRev(
      row(),
      here(() => sourceRev(project)),
    ),
    first?.rev,
  )
  assert.deepEqual(pagesLeft(dir), [])
})

test('a screen that stops drawing shows its last picture, until it draws again', {
  skip,
}, async (t) => {
  const { shot, row, here, project, dir } = await shop(t)
  const good = await shot()
  writeIn(dir, HOME, BROKEN)
  const src = here(() => sourceRev(project))

  // In another look it never drew.
  assert.equal(await shot({ theme: 'dark' }), undefined)
  assert.equal(drawErrorOf(row(), src), undefined)
  const stale = await shot()
  assert.deepEqual(
    { ...stale, file: '' },
    { png: good?.png, file: '', rev: '', fresh: false, stale: true },
  )
  assert.deepEqual(row().shots, { 'phone-app': { rev: good?.rev, src } })
  assert.equal(drawErrorOf(row(), src), 'No tea')

  // Its failure on one target is none on another.
  assert.equal(await here(() => screenPdf(project, 'home', { target: 'desktop' })), undefined)
  assert.deepEqual(Object.keys(row().drawErrors ?? {}), ['phone-app', 'desktop'])

  const elsewhere = `${dir} 2`
  writeIn(elsewhere, HOME, home(50))
  const before = row()
  assert.ok((await shot({ dir: elsewhere }))?.fresh)
  assert.deepEqual(row(), before)

  writeIn(dir, HOME, home(200))
  await shot()
  const { drawError, drawErrors } = row()
  assert.deepEqual(
    { drawError, drawErrors },
    { drawError: undefined, drawErrors: { desktop: 'No tea' } },
  )

  rmSync(dir, { recursive: true })
  assert.equal((await shot())?.stale, true)
  assert.equal(row().drawError, 'The design’s folder isn’t there.')
})

test('a screen stands in its device, on nothing', { skip }, async (t) => {
  const { here, project, dir } = await shop(t, home(5000))
  const shot = (device: boolean) => here(() => deviceShot(project, 'home', { device }))
  const [bare, framed] = [await shot(false), await shot(true)]
  assert.deepEqual(sizeOf(bare?.png), { w: 390, h: 844 })
  assert.deepEqual(sizeOf(framed?.png), { w: 414, h: 868 })
  assert.equal((await shot(true))?.fresh, false)
  assert.deepEqual(pagesLeft(dir), [])
})

test('what waits for its picture ends with the engine', { skip }, async (t) => {
  const { shot, dir, e } = await shop(t)
  const waiting = Promise.allSettled([shot(), shot({ theme: 'dark' }), shot({ size: 'tablet' })])
  while (pagesLeft(dir).length === 0) await wait(10)
  e.close()
  const ended = await waiting
  assert.deepEqual(
    ended.map(({ status }) => status),
    ['rejected', 'rejected', 'rejected'],
  )
  assert.deepEqual(pagesLeft(dir), [])
})

test('while a design is drawn, its last version is pictured', {
  skip: skip || noGit,
}, async (t) => {
  const { shot, here, project, dir } = await shop(t)
  init(dir)
  commit(dir, 'A new design', { name: 'Design' })
  const good = await shot()
  const drawing = {
    what: '',
    scope: { kind: 'project' as const },
    screens: [],
    steps: [],
    started: 1,
    secs: 1,
    by: '',
  }
  const midDraw = here(() => patch(project.id, { drawing }))
  writeIn(dir, HOME, BROKEN)
  writeIn(dir, 'src/screens/Cart.tsx', home(70, 'blue').replace('Home', 'Cart'))

  const meanwhile = await here(() => screenShot(midDraw, 'home', { title: 'Home' }))
  assert.equal(meanwhile?.rev, good?.rev)
  // That version has no cart.
  assert.ok((await here(() => screenShot(midDraw, 'cart')))?.fresh)
  assert.equal((await shot())?.stale, true)
})
