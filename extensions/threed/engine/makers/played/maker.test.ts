import assert from 'node:assert/strict'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { engine, inEngine } from '#packages/engine'
import { readAccessor } from '../../glb/accessors.ts'
import { readGlb } from '../../glb/read-glb.ts'
import { glbFacts } from '../../models/glb-facts.ts'
import { drawPicture } from '../draw-picture.ts'
import { makeModel } from '../make-model.ts'
import { MAKERS, PICTURES } from '../makers.ts'
import { priceOf } from '../price.ts'
import { storeModel, unstoreModel } from '../store-model.ts'
import { vase } from './vase.ts'

test('without a key it all can be played, at the estimate and without a request', async (t) => {
  Object.assign(process.env, { AI_MOCK: '1', AI_MOCK_SPEED: '10000' })
  const home = mkdtempSync(join(tmpdir(), 'threed-'))
  const fetch = () => assert.fail('nothing may be sent')
  const e = engine({ home, quiet: true, fetch, env: { RUNWARE_API_KEY: 'a-key' } })
  t.after(() => {
    e.close()
    rmSync(home, { recursive: true, force: true })
    delete process.env.AI_MOCK
    delete process.env.AI_MOCK_SPEED
  })
  await inEngine(e, async () => {
    const { connected, refusal } = await priceOf({ words: 'a chair' })
    assert.deepEqual([connected, refusal], [true, undefined])

    const { signal } = new AbortController()
    const { png, cost } = await drawPicture('', 'a chair', { signal, by: PICTURES.klein })
    assert.deepEqual(
      [png.toString('latin1', 1, 4), png.readUInt32BE(16), cost],
      ['PNG', 1024, 0.0012],
    )
    const tasks: unknown[] = []
    const onTask = (uuid?: string) => tasks.push(uuid)
    const model = await makeModel('', {}, { signal, maker: MAKERS.meshy, onTask })
    assert.deepEqual([tasks, model.cost], [[model.uuid], 0.8])
    await unstoreModel('', await storeModel('', new Uint8Array(), signal))

    const stopped = makeModel(
      '',
      {},
      { signal: AbortSignal.abort(new Error('Stopped')), maker: MAKERS.meshy, onTask },
    )
    await assert.rejects(stopped, { message: 'Stopped' })
    assert.equal(tasks.length, 1)
  })
})

test('the vase has 6,000 triangles in two materials, and all look outward', () => {
  const document = readGlb(vase())
  assert.equal(glbFacts(vase())?.triangles, 6000)
  const [{ primitives = [] } = {}] = document.json.meshes ?? []
  assert.deepEqual(
    primitives.map(({ material }) => material),
    [0, 1],
  )
  for (const { attributes, indices = -1 } of primitives) {
    const points = readAccessor(document, attributes.POSITION ?? -1).values
    const normals = readAccessor(document, attributes.NORMAL ?? -1).values
    const corners = readAccessor(document, indices).values
    for (let at = 0; at < corners.length; at += 3) {
      const [a, b, c] = [0, 1, 2].map((n) => vector(points, corners[at + n]))
      const normal = vector(normals, corners[at])
      assert.ok(dot(cross(minus(b, a), minus(c, a)), normal) > 0, `triangle ${at / 3}`)
    }
  }
})

type Vector = [number, number, number]

function vector(values: ArrayLike<number>, index = 0): Vector {
  const at = 3 * index
  return [values[at] ?? 0, values[at + 1] ?? 0, values[at + 2] ?? 0]
}

function minus([a, b, c]: Vector = [0, 0, 0], [x, y, z]: Vector = [0, 0, 0]): Vector {
  return [a - x, b - y, c - z]
}

function cross([a, b, c]: Vector, [x, y, z]: Vector): Vector {
  return [b * z - c * y, c * x - a * z, a * y - b * x]
}

function dot([a, b, c]: Vector, [x, y, z]: Vector) {
  return a * x + b * y + c * z
}
