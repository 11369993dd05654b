import assert from 'node:assert/strict'
import { mkdtempSync, readFileSync, renameSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import type { FunctionContext, ThingRef } from '#packages/contracts'
import { hasChrome, inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { pictureSizeIn } from '#packages/os'
import { zipEntries } from '#packages/store'
import { readGlb } from '../glb/read-glb.ts'
import { writeGlb } from '../glb/write-glb.ts'
import { drawLostCards } from '../make/draw-lost-cards.ts'
import { vase } from '../makers/played/vase.ts'
import { changeModel, mustModel, newModel } from '../models/records.ts'
import { threed } from '../models/threed.ts'
import type { ThreedModel } from '../types/model.ts'
import { cardPicture } from './card-picture.ts'
import { exportFile } from './export-file.ts'
import { exportModel } from './export-model.ts'
import { render } from './render.ts'
import { renderPlan } from './render-plan.ts'

const GLB = vase()
const NO_CHROME = { skip: hasChrome() ? false : 'no Chrome here: npm test brings one' }

async function studio(t: TestContext) {
  const home = mkdtempSync(join(tmpdir(), 'threed-renders-'))
  t.after(() => rmSync(home, { recursive: true, force: true }))
  const app = await testApp(t, undefined, { home })
  const steps: string[] = []
  const made: ThingRef[] = []
  const ctx = {
    run: {
      id: 'run-1',
      step(text: string) {
        steps.push(text)
        return { done: (words = text) => steps.push(words), failed: () => steps.push('failed') }
      },
      made: (thing: ThingRef) => made.push(thing),
    },
  } as unknown as FunctionContext
  return { ...app, home, ctx, steps, made }
}

/** A model whose second version is in use. */
function vaseNamed(name: string): ThreedModel {
  const { id, folder } = newModel({ name, from: { kind: 'words', words: 'a vase' } })
  for (const file of ['v1', 'v2', 'model']) threed().files.writeBytes(`${folder}/${file}.glb`, GLB)
  return changeModel(id, () => ({ state: 'ready', current: 2 }))
}

test(
  'stills go into renders and the Library, each under a name of its own',
  NO_CHROME,
  async (t) => {
    const { e, add, ctx, made } = await studio(t)
    await inEngine(e, async () => {
      const { id, folder } = vaseNamed('Blue: vase')
      const now = e.store.now()
      // Both in one second.
      t.mock.method(e.store, 'now', () => now)
      const ask = { model: id, kind: 'still', size: 1024, view: 'top' } as const
      const both = await Promise.all([render(ctx, ask), render(ctx, ask)])
      // The second may be drawn first.
      const [second, first] = both.sort((a, b) => (a.render.file < b.render.file ? -1 : 1))
      assert.ok(first && second)
      assert.equal(first.line, 'Rendered a still, 1024 × 1024 of “Blue: vase” into Your work › 3D')
      const { file, at, ...look } = first.render
      assert.match(file, /^renders\/Blue- vase top \d{8}-\d{6}\.png$/)
      assert.deepEqual(look, { kind: 'still', w: 1024, h: 1024, view: 'top', version: 2 })
      assert.equal(second.render.file, file.replace('.png', ' 2.png'))
      const png = threed().files.readBytes(`${folder}/${second.render.file}`)
      assert.deepEqual(png && pictureSizeIn(png), { w: 1024, h: 1024 })

      const item = { id: 'studio:it-1', app: 'studio', kind: 'image', title: '', open: '#/studio' }
      add('studio.add', () => ({ made: [item] }))
      const third = await render(ctx, ask)
      assert.match(third.line, / into your Library$/)
      assert.deepEqual([third.render.item, made[0]?.id], [item.id, item.id])
      assert.equal(mustModel(id).renders.length, 3)
    })
  },
)

test('any other size of a still is 2048, and a turn has one', () => {
  assert.equal(renderPlan({ kind: 'still', size: 1500 }).what, 'a still, 2048 × 2048')
  const turn = { kind: 'turn', w: 1080, h: 1080, seconds: 6 }
  assert.deepEqual(renderPlan({ kind: 'turn', size: 1024, view: 'top' }).look, turn)
})

test('an export lies beside the model and never takes the place of a version', async (t) => {
  const { e, ctx, steps } = await studio(t)
  await inEngine(e, async () => {
    const { id, folder } = vaseNamed('V2')
    threed().files.writeBytes(`${folder}/model.glb`, 'glTF in use')
    const { file, line } = await exportModel(ctx, { model: id, format: 'glb' })
    assert.equal(line, 'V2 export.glb is beside the model in Your work › 3D (1 KB)')
    assert.deepEqual(steps, ['Writing GLB', 'Wrote V2 export.glb · 1 KB'])
    assert.equal(String(threed().files.readBytes(`${folder}/${file}`)), 'glTF in use')
    assert.deepEqual(threed().files.readBytes(`${folder}/v2.glb`), GLB)

    const late = exportModel(ctx, { model: id, format: 'glb' })
    threed().files.writeBytes(`${folder}/model.glb`, 'glTF put in use meanwhile')
    renameSync(threed().files.path(folder), threed().files.path('Renamed'))
    await late
    assert.equal(String(threed().files.readBytes(`Renamed/${file}`)), 'glTF in use')
  })
})

test(
  'other formats are written in Chrome, and one record of each is held',
  NO_CHROME,
  async (t) => {
    const { e, ctx, home } = await studio(t)
    await inEngine(e, async () => {
      const { id, folder } = vaseNamed('Vase')
      await exportModel(ctx, { model: id, format: 'stl' })
      await exportModel(ctx, { model: id, format: 'usdz' })
      const { model } = await exportModel(ctx, { model: id, format: 'stl' })
      assert.deepEqual(
        model.exports.map(({ file, version }) => [file, version]),
        [
          ['Vase.usdz', 2],
          ['Vase.stl', 2],
        ],
      )
      const stl = threed().files.readBytes(`${folder}/Vase.stl`)
      assert.equal(stl?.readUInt32LE(80), 6000)
      const [scene] = zipEntries(threed().files.path(`${folder}/Vase.usdz`))
      assert.equal(scene?.name, 'model.usda')

      const [file, out] = [join(home, 'a.glb'), join(home, 'new/a.obj')]
      writeFileSync(file, GLB)
      const { line } = await exportFile(ctx, { file, format: 'obj', out })
      assert.match(line, /^Wrote a\.obj \(\d+ KB\)$/)
      const obj = readFileSync(out, 'utf8')
      assert.equal(obj.match(/^f /gm)?.length, 6000)

      const { json, bin } = readGlb(GLB)
      writeFileSync(file, writeGlb({ json: { ...json, nodes: [{}] }, bin }))
      const nothing = { message: 'Nothing came out as OBJ.' }
      await assert.rejects(exportFile(ctx, { file, format: 'obj', out }), nothing)
      assert.equal(readFileSync(out, 'utf8'), obj)
    })
  },
)

test('what a file mirrors is not inside out in another', NO_CHROME, async (t) => {
  const { e, ctx, home } = await studio(t)
  const { json, bin } = readGlb(GLB)
  const nodes = json.nodes?.map((node) => ({ ...node, scale: [-1, 1, 1] }))
  const [file, out] = [join(home, 'a.glb'), join(home, 'a.stl')]
  writeFileSync(file, writeGlb({ json: { ...json, nodes }, bin }))
  await inEngine(e, () => exportFile(ctx, { file, format: 'stl', out }))
  assert.ok(volumeOf(readFileSync(out)) > 0)
})

/** Of an STL; negative where its surface looks inwards. */
function volumeOf(stl: Buffer): number {
  let volume = 0
  for (let at = 84; at < stl.length; at += 50) {
    const [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0, g = 0, h = 0, i = 0] = Array.from(
      { length: 9 },
      (_, number) => stl.readFloatLE(at + 12 + 4 * number),
    )
    volume += a * (e * i - f * h) - b * (d * i - f * g) + c * (d * h - e * g)
  }
  return volume / 6
}

for (const [what, content, failure] of [
  ['is too large', 1_000_000_001, { status: 400, message: /^That GLB is too large/ }],
  ['isn’t there', undefined, { status: 404, message: 'There is no GLB file there.' }],
  ['is no GLB', 'solid vase and more', { status: 400, message: 'That file isn’t a GLB.' }],
] as const) {
  test(`a file that ${what} is refused before any work`, async (t) => {
    const { e, ctx, home, steps } = await studio(t)
    const file = join(home, 'a.glb')
    if (content) writeFileSync(file, typeof content === 'string' ? content : '')
    if (typeof content === 'number') truncateSync(file, content)
    const out = join(home, 'a.stl')
    await inEngine(e, () => assert.rejects(exportFile(ctx, { file, format: 'stl', out }), failure))
    assert.deepEqual(steps, [])
  })
}

test('a card picture is that of the version in use, or none', NO_CHROME, async (t) => {
  const { e } = await studio(t)
  await inEngine(e, async () => {
    const { id, folder } = vaseNamed('Vase')
    const late = cardPicture(id)
    changeModel(id, () => ({ current: 1 }))
    assert.deepEqual([await late, mustModel(id).card], [false, undefined])

    assert.equal(await cardPicture(id), true)
    assert.ok(mustModel(id).card)
    const png = threed().files.readBytes(`${folder}/card.png`)
    assert.deepEqual(png && pictureSizeIn(png), { w: 640, h: 640 })

    // As after an end of the app just then.
    changeModel(id, () => ({ card: undefined }))
    drawLostCards()
    while (!mustModel(id).card) await wait(50)
  })
})
