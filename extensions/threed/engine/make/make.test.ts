import assert from 'node:assert/strict'
import { existsSync, readFileSync } from 'node:fs'
import { test } from 'node:test'
import { pictureSizeIn } from '#packages/os'
import { MAKERS } from '../makers/makers.ts'
import { missingNow } from '../makers/memory.ts'
import { makingHome } from './test-make.ts'

const RAPID = { code: 'invalidModel', message: 'Model not available.' }

test('a model is made from words by way of a picture, and costs what Runware says', async (t) => {
  const home = await makingHome(t)
  const { e, make, model, file, ended } = home.start()
  const card = await make({ words: ' a red chair ' })
  assert.equal(card.summary, '3D is making “Red chair” (about $0.06)')
  const { model: id } = card.data as { model: string }
  const run = await ended(card.run)

  const { state, current, cost, from, versions, making } = model(id)
  assert.deepEqual({ state, current, cost }, { state: 'ready', current: 1, cost: 0.1 })
  assert.equal(from.kind === 'words' && from.picture, 'made-from/picture.png')
  const [{ by, triangles, picture } = {}] = versions
  assert.deepEqual([by, triangles, picture], ['TRELLIS.2', 6000, 'FLUX.2 [klein] 4B'])
  assert.deepEqual(
    making?.stages.map(({ key, state, usd }) => [key, state, usd]),
    [
      ['picture', 'done', 0.05],
      ['model', 'done', 0.05],
      ['save', 'done', undefined],
    ],
  )
  assert.deepEqual(readFileSync(file('Red chair/v1.glb')), home.service.next.result)
  assert.deepEqual(readFileSync(file('Red chair/model.glb')), home.service.next.result)
  assert.equal(readFileSync(file('Red chair/made-from/words.txt'), 'utf8'), 'a red chair\n')

  assert.deepEqual([run.state, run.cost, run.provider], ['worked', 0.1, 'Runware'])
  assert.deepEqual(
    e.runs.stepsOf(run.id).map(({ text }) => text),
    [
      'Drew the picture it is made from (FLUX.2 [klein] 4B) · $0.05',
      'Made the model (TRELLIS.2) · $0.05',
      'Kept it in Your work › 3D',
    ],
  )
  const task = e.tasks.get(card.task ?? '')
  assert.deepEqual([task?.state, task?.summary], ['done', 'Made “Red chair” in 1 s for $0.10'])
  assert.equal(e.models.ledger.monthOf('runware')?.total, 0.1)
})

test('the next maker of the line takes over from one that the account lacks', async (t) => {
  const home = await makingHome(t)
  const { make, model, ended, within } = home.start()
  home.service.meets(RAPID)
  const card = await make({ words: 'a red chair', tier: 'good' })
  await ended(card.run)
  const { making, versions, from } = model((card.data as { model: string }).model)
  assert.deepEqual(within(missingNow), [MAKERS.hunyuan.air])
  assert.equal(versions[0]?.by, 'TRELLIS.2')
  assert.equal(
    making?.fallback,
    'Hunyuan 3D 3.1 Rapid isn’t on your Runware account, so Good uses TRELLIS.2 at its finest instead.',
  )
  assert.match(from.kind === 'words' ? (from.sent ?? '') : '', /^Product photo of a red chair/)
})
