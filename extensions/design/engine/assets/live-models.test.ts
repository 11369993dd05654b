import assert from 'node:assert/strict'
import { existsSync, lstatSync, readdirSync, readFileSync, readlinkSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { readDesign, writeDesign } from '../folder/design-file.ts'
import { testFolder, writeIn } from '../test-folder.ts'
import { removeAsset } from './change-assets.ts'
import { handModels, modelsLines } from './handed-models.ts'
import { linkModel, relinkModels } from './live-models.ts'
import { stillModels } from './model-pages.ts'

const lights = { preset: 'sun', sun: 37, height: 45, strength: 1 } as const

/** A design beside the folder where the 3D app keeps a cup. */
function cupIn(t: TestContext) {
  const home = testFolder(t, {
    '3D/Cup/model.glb': 'cup',
    '3D/Cup/still.png': 'still',
    'Shop/a': '',
  })
  const cup = { glb: join(home, '3D/Cup/model.glb'), name: 'Cup, large', thing: 'threed:1' }
  return { dir: join(home, 'Shop'), cup, still: join(home, '3D/Cup/still.png') }
}

test('a 3D model is linked once, and follows the 3D app', (t) => {
  const { dir, cup, still } = cupIn(t)
  const { at: _, ...record } = linkModel(dir, { ...cup, still, lights })
  assert.deepEqual(record, {
    file: 'cup-large.glb',
    name: 'Cup, large',
    about: 'Cup, large, a 3D model from 3D',
    kind: 'model',
    bytes: 3,
    from: 'threed',
    thing: 'threed:1',
    link: '../../3D/Cup/model.glb',
    lights,
  })
  assert.equal(readlinkSync(join(dir, 'assets/cup-large.glb')), record.link)
  assert.equal(readFileSync(join(dir, '.design/posters/cup-large.png'), 'utf8'), 'still')

  writeDesign(dir, { ...readDesign(dir), assets: [{ ...record, at: 1 }] })
  assert.equal(linkModel(dir, { ...cup, still, lights }).at, 1, 'nothing changed')
  assert.equal(linkModel(dir, { ...cup, name: 'Mug' }).file, 'cup-large.glb')
  assert.deepEqual(
    readDesign(dir).assets?.map(({ file, name }) => ({ file, name })),
    [{ file: 'cup-large.glb', name: 'Mug' }],
  )
  assert.deepEqual(readdirSync(join(dir, '.design/posters')), [])

  removeAsset(dir, 'cup-large.glb')
  assert.deepEqual([existsSync(cup.glb), readdirSync(join(dir, 'assets'))], [true, []])
  rmSync(cup.glb)
  assert.throws(() => linkModel(dir, cup), { status: 409 })
})

test('a copy that a version brought back is linked again, to a model and nothing else', (t) => {
  const { dir, cup, still } = cupIn(t)
  linkModel(dir, cup)
  const path = join(dir, 'assets/cup-large.glb')
  const isLink = () => lstatSync(path).isSymbolicLink()
  const design = readDesign(dir)
  const links = ['../../3D/Cup/gone.glb', '../../3D/Cup/still.png', '../../3D/Cup/model.glb']
  const linked = links.map((link) => {
    rmSync(path)
    writeIn(dir, 'assets/cup-large.glb', 'cup of that time')
    writeDesign(dir, { ...design, assets: design.assets?.map((asset) => ({ ...asset, link })) })
    relinkModels(dir)
    return isLink()
  })
  assert.deepEqual(linked, [false, false, true])
  assert.equal(existsSync(still), true)
})

test('a page that draws nothing shows the models’ still pictures', (t) => {
  const { dir, cup, still } = cupIn(t)
  linkModel(dir, { ...cup, still, lights })
  const page = `<MODEL-3D style="a>b" src="./assets/cup-large.glb"><p>Cup</p></model-3d>
    <model-3d src="./assets/cup-large.glb"/><model-3d src="./assets/none.glb"></model-3d>
    <model-3d data-src="./assets/cup-large.glb"></model-3d>`
  const picture = '<img src="./.design/posters/cup-large.png" alt="">'
  const stilled = stillModels(page, dir)
  assert.deepEqual(stilled.replace(/data-v="[\w-]+"/g, 'data-v').split(/\s*\n\s*/), [
    `<model-3d style="a>b" src="./assets/cup-large.glb" data-v>${picture}<p>Cup</p></model-3d>`,
    `<model-3d src="./assets/cup-large.glb" data-v>${picture}</model-3d><model-3d src="./assets/none.glb" data-v></model-3d>`,
    '<model-3d data-src="./assets/cup-large.glb"></model-3d>',
  ])
  assert.equal(stillModels(page, dir), stilled)
  writeIn(dir, '../3D/Cup/model.glb', 'another cup')
  assert.notEqual(stillModels(page, dir), stilled)
})

test('a build gets the models that screens and components name', async (t) => {
  const { dir, cup } = cupIn(t)
  linkModel(dir, { ...cup, lights: { preset: 'sun' } as typeof lights })
  writeIn(dir, 'assets/spare.glb', 'nobody shows it')
  assert.deepEqual(modelsLines(dir, '.design/build'), [])
  assert.deepEqual(await handModels(dir, join(dir, 'build')), [])
  assert.equal(existsSync(join(dir, 'build')), false)

  writeIn(dir, 'src/components/Hero.tsx', '<model-3d src="./assets/cup-large.glb" />')
  await handModels(dir, join(dir, 'build'))
  assert.deepEqual(readdirSync(join(dir, 'build'), { recursive: true }).sort(), [
    'Model3D.tsx',
    'models',
    'models/cup-large.glb',
  ])
  assert.equal(readFileSync(join(dir, 'build/models/cup-large.glb'), 'utf8'), 'cup')
  assert.equal(
    modelsLines(dir, '.design/build')[1],
    '- Cup, large: .design/build/models/cup-large.glb (its GLB, from 3D), lights Sun: <Model3D src=… lights={{"preset":"sun"}} />',
  )
})
