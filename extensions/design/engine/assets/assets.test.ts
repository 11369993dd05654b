import assert from 'node:assert/strict'
import { existsSync, readdirSync, readFileSync, rmSync, statSync, symlinkSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import sharp from 'sharp'
import { Clock } from '#packages/store'
import { readDesign } from '../folder/design-file.ts'
import { testFolder, writeIn } from '../test-folder.ts'
import { addAssets } from './add-assets.ts'
import { assetFileName, nameOfAsset } from './asset-files.ts'
import { writeAssetList } from './asset-list.ts'
import { describeAsset, removeAsset } from './change-assets.ts'

const png = await sharp({ create: { width: 1200, height: 800, channels: 3, background: '#0af' } })
  .png()
  .toBuffer()

function atTime(t: TestContext, now: number) {
  Clock.use({ now: () => now })
  t.after(() => Clock.use(null))
}

const assetLines = (dir: string) =>
  readFileSync(join(dir, '.design/assets.txt'), 'utf8')
    .split('\n')
    .filter((line) => line && !line.startsWith('#'))

for (const [name, file, called] of [
  ['Café.PNG', 'cafe.png', 'Cafe'],
  ['Crème Brûlée.jpeg', 'cre-me-bru-le-e.jpg', 'Cre me bru le e'],
  ['team_photo--2.webp', 'team_photo-2.webp', 'Team photo 2'],
  ['商品.svg', 'asset.svg', 'Asset'],
] as const) {
  test(`${name} as an asset`, () => {
    assert.deepEqual(
      { file: assetFileName(name), called: nameOfAsset(assetFileName(name)) },
      { file, called },
    )
  })
}

test('what is added is described, listed and never given a name or poster twice', async (t) => {
  atTime(t, 5)
  const dir = testFolder(t, {
    'photo of mine': 'x',
    '.design/posters/hero-2.jpg': 'of a film that has gone',
  })
  const path = join(dir, 'photo of mine.png')
  writeIn(dir, 'photo of mine.png', png)
  const added = await addAssets(dir, [
    { name: 'Hero.png', bytes: png, about: ' The  shop\nat dawn ' },
    { name: 'hero.MP4', bytes: png, title: 'Opening', secs: 12.4, from: 'studio' },
    { name: 'Team 1.5', path },
    { name: 'notes.txt', bytes: png },
    { name: 'empty.png', bytes: new Uint8Array() },
    { name: 'gone.png', path: join(dir, 'gone.png') },
    { name: 'folder.png', path: dir },
  ])
  const size = { kind: 'picture', bytes: png.length, w: 1200, h: 800 }
  assert.deepEqual(added, [
    { file: 'hero.png', name: 'Hero', about: 'The shop at dawn', ...size, from: 'dropped', at: 5 },
    {
      file: 'hero-2.mp4',
      name: 'Opening',
      about: '',
      kind: 'video',
      bytes: png.length,
      secs: 12.4,
      from: 'studio',
      at: 5,
    },
    { file: 'team-1-5.png', name: 'Team 1 5', about: '', ...size, from: 'dropped', at: 5 },
  ])
  assert.deepEqual(assetLines(dir), [
    './assets/hero-2.mp4 · video 12 s · Opening',
    './assets/hero.png · picture 1200×800 · Hero · The shop at dawn',
    './assets/team-1-5.png · picture 1200×800 · Team 1 5',
  ])
  assert.deepEqual(readdirSync(join(dir, '.design')).sort(), ['assets.txt', 'posters'])
  assert.deepEqual(readdirSync(join(dir, '.design/posters')), [])
})

test('SVG art keeps its look, and nothing that runs or leads out', async (t) => {
  const dir = testFolder(t)
  const art = `<?xml version="1.0"?><svg xmlns="http://www.w3.org/2000/svg" xmlns:ink="x" ink:label="Sky" width="64" height="32" onload="x()">
    <style>@import "//x.test/a.css"; .sky { fill: #0af; background: url(//x.test/a.png) }</style>
    <script>x()</script><rect class="sky" width="64" height="32"/></svg>`
  const [record] = await addAssets(dir, [
    { name: 'Sky.svg', bytes: Buffer.from(art) },
    { name: 'no.svg', bytes: Buffer.from('<p>no art</p>') },
  ])
  const text = readFileSync(join(dir, 'assets/sky.svg'), 'utf8')
  assert.deepEqual({ w: record?.w, h: record?.h }, { w: 64, h: 32 })
  assert.match(text, /fill: ?#0af/)
  assert.doesNotMatch(text, /x\.test|x\(\)/)
  // An SVG that is no XML shows nothing as a picture.
  const { data } = await sharp(Buffer.from(text)).raw().toBuffer({ resolveWithObject: true })
  assert.deepEqual([...data.subarray(0, 3)], [0, 0xaa, 0xff])
})

test('nothing is added when all are too large', async (t) => {
  const dir = testFolder(t, { 'design.json': '{"name":"Shop"}' })
  const bytes = Buffer.alloc(40_000_001)
  await assert.rejects(addAssets(dir, [{ name: 'a.png', bytes }]), /None of those are pictures/)
  assert.equal(existsSync(join(dir, 'assets')), false)
  assert.equal(readFileSync(join(dir, 'design.json'), 'utf8'), '{"name":"Shop"}')
})

test('the list follows the files, and is written only when they changed', (t) => {
  atTime(t, 7)
  const dir = testFolder(t, {
    'design.json': JSON.stringify({
      assets: [
        { file: 'gone.png' },
        { file: 'film.mp4', name: 5, about: 'A walk\n./assets/x.png' },
      ],
    }),
    'assets/film.mp4': 'film',
    'assets/.DS_Store': '',
    'assets/notes.txt': '',
  })
  symlinkSync('nowhere.glb', join(dir, 'assets/cup.glb'))
  writeAssetList(dir)
  assert.deepEqual(readDesign(dir).assets, [
    {
      file: 'film.mp4',
      name: 'Film',
      about: 'A walk ./assets/x.png',
      kind: 'video',
      bytes: 4,
      from: 'dropped',
      at: 7,
    },
  ])
  assert.deepEqual(assetLines(dir), ['./assets/film.mp4 · video · Film · A walk ./assets/x.png'])

  const inodes = () => ['design.json', '.design/assets.txt'].map((f) => statSync(join(dir, f)).ino)
  const before = inodes()
  writeAssetList(dir)
  assert.deepEqual(inodes(), before)

  rmSync(join(dir, 'assets/film.mp4'))
  assert.deepEqual(writeAssetList(dir), [])
  assert.equal('assets' in JSON.parse(readFileSync(join(dir, 'design.json'), 'utf8')), false)
})

test('the pictures of an older design come over once', (t) => {
  const dir = testFolder(t, {
    'public/pictures/Team Photo.JPEG': 'new',
    'public/pictures/hero.png': 'old',
    'public/pictures/notes.txt': '',
    'assets/hero.png': 'kept',
  })
  const files = () => writeAssetList(dir).map(({ file }) => file)
  assert.deepEqual(files(), ['hero.png', 'team-photo.jpg'])
  assert.equal(readFileSync(join(dir, 'assets/hero.png'), 'utf8'), 'kept')
  assert.deepEqual(removeAsset(dir, 'team-photo.jpg'), [])
  assert.deepEqual(files(), ['hero.png'])
})

test('an asset is described, and taken out without its poster, which an Undo shows again', async (t) => {
  const dir = testFolder(t, {
    'design.json': JSON.stringify({
      screens: [
        { id: 'home', name: 'Home', file: 'src/screens/Home.tsx' },
        { id: 'gone', name: 'Gone', file: 'src/screens/Gone.tsx' },
        { id: 'odd', name: 'Odd' },
      ],
    }),
    'src/screens/Home.tsx': '<img src="./assets/hero.png" />',
    '.design/assets.txt': '',
  })
  await addAssets(dir, [{ name: 'hero.png', bytes: png, about: 'Dawn' }])
  writeIn(dir, '.design/posters/hero.jpg', 'x')

  const { name, about } = describeAsset(dir, 'hero.png', { name: ' \n', about: ' ' })
  assert.deepEqual({ name, about }, { name: 'Hero', about: '' })
  assert.equal(describeAsset(dir, 'hero.png', { name: 'The shop' }).name, 'The shop')
  assert.deepEqual(assetLines(dir), ['./assets/hero.png · picture 1200×800 · The shop'])

  for (const file of ['../design.json', '..', '', 'other.png']) {
    assert.throws(() => removeAsset(dir, file), { status: 404 }, file)
  }
  assert.deepEqual(removeAsset(dir, 'hero.png'), ['Home'])
  assert.deepEqual(assetLines(dir), [])
  assert.deepEqual(
    ['assets/hero.png', '.design/posters/hero.jpg'].map((path) => existsSync(join(dir, path))),
    [false, true],
  )
  assert.throws(() => describeAsset(dir, 'hero.png', { name: 'x' }), { status: 404 })
})
