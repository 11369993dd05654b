import assert from 'node:assert/strict'
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { engine, inEngine } from '#packages/engine'
import { RunwareError } from '#packages/models'
import { Ids } from '#packages/store'
import { runware } from '../../../../tests/fakes/runware.ts'
import { threed } from '../models/threed.ts'
import type { TaskInput, ThreedMaker } from '../types/makers.ts'
import { drawPicture } from './draw-picture.ts'
import { ModelLost, NotServed } from './errors.ts'
import { notServed } from './failures.ts'
import { makeModel } from './make-model.ts'
import { MAKERS, PICTURES, REPAINT } from './makers.ts'
import { markMissing, missingNow } from './memory.ts'
import { storeModel, unstoreModel } from './store-model.ts'
import { taskOf } from './task-of.ts'
import { waitForModel } from './wait-for-model.ts'

const { signal } = new AbortController()
const GLB = Buffer.from('glTF and more')

async function service(t: TestContext) {
  process.env.THREED_POLL_MS = '1'
  const home = mkdtempSync(join(tmpdir(), 'threed-'))
  const fake = await runware(t)
  fake.next = { polls: 2, cost: 0.07, result: GLB }
  const e = engine({ home, quiet: true, fetch: fake.fetch })
  t.after(() => {
    e.close()
    rmSync(home, { recursive: true, force: true })
  })
  const tasks: (string | undefined)[] = []
  const make = (maker: ThreedMaker = MAKERS.trellis) =>
    makeModel(
      fake.key,
      { images: ['data:a'] },
      { signal, maker, onTask: (uuid) => void tasks.push(uuid) },
    )
  return { e, fake, make, tasks }
}

test('each maker is sent what it takes', () => {
  const images = ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h']
  const cases: [maker: ThreedMaker, input: TaskInput, sent: object][] = [
    [MAKERS['hunyuan-pro'], { images: images.slice(0, 5) }, { inputs: { images: ['a'] } }],
    [MAKERS['hunyuan-pro'], { images }, { inputs: { images } }],
    [MAKERS.tripo, { images, words: 'a' }, { inputs: { images: images.slice(0, 4) } }],
    [MAKERS.sam3d, { images, mask: 'm' }, { inputs: { image: 'a', mask: 'm' } }],
    [MAKERS.hunyuan, { words: ' a  chair ' }, { positivePrompt: 'a chair' }],
    [
      REPAINT,
      { images, mesh: 'u' },
      { inputs: { image: 'a', meshFile: 'u' }, settings: { textureSize: 2048 } },
    ],
  ]
  for (const [maker, input, own] of cases) {
    assert.deepEqual(taskOf(maker, input, 'uuid'), {
      taskType: '3dInference',
      taskUUID: 'uuid',
      model: maker.air,
      outputFormat: 'GLB',
      deliveryMethod: 'async',
      includeCost: true,
      ...own,
    })
  }
})

test('a model comes with its cost, also when the answer to its task was lost', async (t) => {
  const { e, fake, make, tasks } = await service(t)
  await inEngine(e, async () => {
    markMissing(MAKERS.trellis.air)
    const first = await make()
    assert.deepEqual([first.glb, first.cost], [GLB, 0.07])
    assert.deepEqual(missingNow(), [])
    fake.meets('taken')
    const second = await make()
    assert.deepEqual(second.glb, GLB)
    assert.equal(fake.tasks.length, 2)
    assert.deepEqual(tasks, [first.uuid, second.uuid])
    assert.deepEqual(readdirSync(threed().cache.root), [])
  })
})

test('what was refused, or never came there, leaves no task behind', async (t) => {
  const { e, fake, make, tasks } = await service(t)
  await inEngine(e, async () => {
    for (const status of [400, 404]) {
      fake.meets({ code: 'invalidModel', message: 'Not for you.', status })
      await assert.rejects(make(), (error) => {
        assert.ok(error instanceof NotServed)
        assert.equal(error.reason, 'Not for you.')
        return true
      })
    }
    fake.meets('lost')
    await assert.rejects(make(), { name: 'RunwareError', message: "Couldn't reach Runware" })
    assert.deepEqual(
      tasks.filter((_, at) => at % 2 === 1),
      [undefined, undefined, undefined],
    )
  })
})

test('a result that can’t be had is told from a task that failed or isn’t there', async (t) => {
  const { e, fake, make } = await service(t)
  await inEngine(e, async () => {
    fake.next.failure = { code: 'providerError', message: 'No shape in it.' }
    await assert.rejects(make(), { name: 'RunwareError', said: 'No shape in it.' })
    delete fake.next.failure
    const uuid = Ids.world()
    await assert.rejects(waitForModel(fake.key, uuid, { signal }), ModelLost)
    const again = waitForModel(fake.key, uuid, { signal, again: true })
    const message = 'Runware no longer has it: Task not found.'
    await assert.rejects(again, { name: 'Error', message })
  })
})

test('a refusal over money isn’t taken for a model that the account lacks', () => {
  const cases: [code: string, words: string, lacks: boolean][] = [
    ['insufficientCredits', 'This model is not available.', false],
    ['invalidModel', '', true],
    ['refused', 'The model x doesn’t exist', true],
    ['refused', 'No model. The picture is invalid', false],
  ]
  for (const [code, words, lacks] of cases) {
    const error = new RunwareError('Runware returned 400', { status: 400, code, said: words })
    assert.equal(notServed(error), lacks, words)
  }
})

test('pictures are drawn, and shapes lent and taken back', async (t) => {
  const { e, fake } = await service(t)
  await inEngine(e, async () => {
    const { png, cost } = await drawPicture(fake.key, 'a chair', { signal, by: PICTURES.klein })
    assert.deepEqual([png.toString('latin1', 1, 4), cost], ['PNG', 0.07])
    fake.meets('taken')
    const lost = drawPicture(fake.key, 'a chair', { signal, by: PICTURES.klein })
    await assert.rejects(lost, ModelLost)

    const stored = await storeModel(fake.key, Buffer.from('ply'), signal)
    await unstoreModel(fake.key, stored)
    const [lent, back] = fake.tasks.slice(-2)
    assert.equal(lent?.media, 'data:model/ply;base64,cGx5')
    assert.deepEqual([back?.operation, back?.media], ['delete', stored])
  })
})
