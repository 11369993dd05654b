import assert from 'node:assert/strict'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import type { Caller } from '#packages/contracts'
import { hasChrome } from '#packages/engine'
import { makeDesign } from '../life/layout.ts'
import { sync } from '../life/sync.ts'
import { dirOf } from '../store/folders.ts'
import { testDesign } from '../test-design.ts'
import { writeIn } from '../test-folder.ts'

const AGENT: Caller = { origin: 'chat' }
const skip = hasChrome() ? false : 'no Chrome here: npm test brings one'
const screen = (name: string) =>
  `export default function ${name}() { return <main><h1>${name}</h1><img src="./assets/tea.svg" alt="" /><img src="/pictures/old.png" alt="" /></main> }`

/** Two screens for a computer, one of them for a phone too. */
async function scene(t: TestContext) {
  const app = await testDesign(t)
  const { e, here } = app
  const project = here(() => {
    const shop = makeDesign({ name: 'Shop', targets: ['desktop', 'phone-app'] })
    const dir = dirOf(shop)
    writeIn(dir, 'assets/tea.svg', '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>')
    writeIn(dir, 'public/pictures/old.png', 'a picture')
    writeIn(dir, 'src/screens/Home.tsx', screen('Home'))
    writeIn(dir, 'src/screens/Menu.web.tsx', screen('Menu'))
    sync(shop)
    return shop
  })
  const call = (name: string, input: object) => e.dispatch(`design.${name}`, input, AGENT)
  return { ...app, project, call }
}

test('screens are saved as pages that open by themselves', async (t) => {
  const { call, project } = await scene(t)
  const { summary, data } = await call('export', { target: project.id, as: 'html', theme: 'dark' })
  const { folder, files } = data as { folder: string; files: string[] }
  assert.equal(summary, 'Saved 2 files in Shop › Exports')
  assert.deepEqual(files, ['Home (dark).html', 'Menu (dark).html'])
  const page = readFileSync(join(folder, 'Home (dark).html'), 'utf8')
  assert.match(page, /<h1[^>]*>Home<[\s\S]*src="public\/pictures\/old.png"/)
  for (const file of ['assets/tea.svg', 'public/pictures/old.png']) {
    assert.ok(existsSync(join(folder, file)), file)
  }
  await assert.rejects(call('export', { target: project.id, on: 'tablet' }), {
    status: 404,
    message: 'Shop isn’t drawn for that target; its targets are Desktop and Phone app.',
  })
})

test('pictures are things, and rows with the files that others copy', {
  skip,
}, async (t) => {
  const { call, e, project } = await scene(t)
  const { summary, made, data } = await call('look', {
    target: project.id,
    theme: 'dark',
    on: 'phone',
  })
  assert.equal(summary, 'A picture of Home, dark, from Shop')
  const [{ file = '', ...row } = {}] = data as { file?: string }[]
  assert.partialDeepStrictEqual(row, { screen: `${project.id}/home`, target: 'phone-app' })
  assert.ok(existsSync(file))
  const [thing] = made ?? []
  assert.match(thing?.id ?? '', /-home-\d+-dark-phone-app$/)
  assert.equal(e.things.get(thing?.id ?? '')?.title, 'Home · Phone app · Dark')

  const saved = await call('export', { target: `${project.id}/home`, on: 'phone' })
  assert.deepEqual((saved.data as { files: string[] }).files, [
    'Home · Phone app.png',
    'Home in the phone · Phone app.png',
  ])
})

test('a window that plays a design is told each screen’s live addresses', async (t) => {
  const { call, project } = await scene(t)
  const { summary, data } = await call('read_play', { project: 'Shop', on: 'phone' })
  assert.equal(summary, 'Shop: 2 screens to play')
  const live = (id: string, target: string) =>
    `/design/live/${project.id}/${id}?theme=light&target=${target}`
  assert.partialDeepStrictEqual(data, {
    on: 'phone-app',
    screens: [
      {
        id: 'home',
        on: ['desktop', 'phone-app'],
        live: { desktop: live('home', 'desktop'), 'phone-app': live('home', 'phone-app') },
      },
      { id: 'menu', on: ['desktop'], live: { desktop: live('menu', 'desktop') } },
    ],
  })
})
