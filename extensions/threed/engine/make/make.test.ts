import assert from 'node:assert/strict'
import { existsSync, mkdirSync, readFileSync, renameSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { setTimeout } from 'node:timers/promises'
import { pictureSizeIn } from '#packages/os'
import { MAKERS } from '../makers/makers.ts'
import { missingNow } from '../makers/memory.ts'
import { threed } from '../models/threed.ts'
import { stopMake } from './stop-make.ts'
import { AGENT, makingHome, waitFor } from './test-make.ts'

const LACKING = { code: 'invalidModel', message: 'Model not available.' }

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
  assert.match(task?.summary ?? '', /^Made “Red chair” in \d+ s for \$0\.10$/)
  assert.equal(task?.state, 'done')
  assert.equal(e.models.ledger.monthOf('runware')?.total, 0.1)
})

test('a played make asks nobody, and costs the estimate', async (t) => {
  Object.assign(process.env, { AI_MOCK: '1', AI_MOCK_SPEED: '10000' })
  t.after(() => {
    delete process.env.AI_MOCK
    delete process.env.AI_MOCK_SPEED
  })
  const home = await makingHome(t)
  const { make, model, ended } = home.start()
  const card = await make({ words: 'a red chair' })
  await ended(card.run)
  const { state, cost } = model((card.data as { model: string }).model)
  assert.deepEqual([state, cost], ['ready', 0.0612])
  assert.deepEqual(home.service.jobs.size, 0)
})

test('the next maker of the line takes over from one that the account lacks', async (t) => {
  const home = await makingHome(t)
  const { e, make, model, ended, within } = home.start()
  await e.models.ledger.ready()
  home.service.meets(LACKING)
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

test('who didn’t press is asked above the line, before anything is written', async (t) => {
  const home = await makingHome(t)
  const { e, make, models } = home.start()
  const making = make({ words: 'a red chair', tier: 'best' }, AGENT)
  assert.equal(e.asks.waiting().length, 0, '$0.80 is below the usual line')
  await making
  e.models.ledger.setLine(0.5)
  const refused = make({ words: 'a lamp', tier: 'best' }, AGENT)
  const ask = await waitFor(() => e.asks.waiting()[0])
  assert.equal(ask.title, 'Spend $0.80 on a 3D model?')
  assert.equal(ask.sub, 'Meshy-6, for “Lamp” in 3D.')
  e.asks.answer(ask.id, 'no')
  const { state, declined, summary } = await refused
  assert.deepEqual([state, declined, summary], ['failed', true, 'Not made: you said not now.'])
  assert.deepEqual(
    models().map(({ name }) => name),
    ['Red chair'],
  )
})

test('makes that are under way count in the month', async (t) => {
  const home = await makingHome(t)
  home.service.next.polls = 1_000_000
  const { e, make, models } = home.start()
  e.models.ledger.setLimit('runware', 2)
  const makes = await Promise.allSettled(
    ['a chair', 'a lamp', 'a table'].map((words) => make({ words, tier: 'best' })),
  )
  assert.deepEqual(makes.map(({ status }) => status).sort(), ['fulfilled', 'fulfilled', 'rejected'])
  await assert.rejects(make({ words: 'a vase', tier: 'best' }), { status: 402 })
  assert.equal(models().length, 2)
})

for (const answer of ['yes', 'no'] as const) {
  test(`a dearer maker is asked about anew, and the answer is ${answer}`, async (t) => {
    const home = await makingHome(t)
    const { e, make, draw, models, file, ended } = home.start()
    e.models.ledger.setLine(0.5)
    e.models.ledger.setLimit('runware', 5)
    const photo = await draw('chair.png')
    await e.models.ledger.ready()
    home.service.meets(LACKING)
    const { run } = await make({ photo, tier: 'best' }, AGENT)
    const ask = await waitFor(() => e.asks.waiting()[0])
    assert.equal(ask.title, 'Spend $0.80 on a 3D model?')
    e.asks.answer(ask.id, answer)
    const { state, cost } = await ended(run)
    assert.deepEqual([state, cost], answer === 'yes' ? ['worked', 0.05] : ['stopped', undefined])
    assert.equal(models()[0]?.versions[0]?.by, answer === 'yes' ? 'Meshy-6' : undefined)
    assert.equal(existsSync(file('Chair')), answer === 'yes')
    await setTimeout()
    const { left } = e.models.ledger.monthOf('runware') ?? {}
    assert.equal(left, 5 - (cost ?? 0), 'nothing counts as under way')
  })
}

test('a stop keeps nothing of a new model, and what was sent is charged once', async (t) => {
  const home = await makingHome(t)
  home.service.next.polls = 1_000_000
  const { e, make, model, file, within, ended } = home.start()
  const card = await make({ words: 'a red chair' })
  const { model: id } = card.data as { model: string }
  await waitFor(() => model(id).making?.uuid)
  within(() => stopMake(id))
  const { state, cost } = await ended(card.run)
  // The picture’s price is Runware’s, the model’s the estimate.
  assert.deepEqual([state, cost], ['stopped', 0.05 + 0.06])
  assert.equal(
    e.tasks.get(card.task ?? '')?.summary,
    'Stopped. Nothing of it was kept. It still costs $0.11.',
  )
  assert.equal(existsSync(file('Red chair')), false)
  await setTimeout()
  assert.deepEqual(
    within(() => [...threed().making]),
    [],
  )
})

test('a Stop on the run ends the make of a model that has versions, and leaves it as it was', async (t) => {
  const home = await makingHome(t)
  const { e, make, model, ended } = home.start()
  const first = await make({ words: 'a red chair' })
  const { model: id } = first.data as { model: string }
  await ended(first.run)

  home.service.next.polls = 1_000_000
  const both = await Promise.allSettled([make({ model: id }), make({ model: id, tier: 'best' })])
  assert.deepEqual(both.map(({ status }) => status).sort(), ['fulfilled', 'rejected'])
  const run = model(id).making?.run ?? ''
  await waitFor(() => model(id).making?.uuid)
  e.runs.stop(run)
  const stopped = await waitFor(() => (model(id).state === 'ready' ? model(id) : undefined))
  assert.equal(stopped.current, 1)
  assert.match(stopped.line ?? '', /^Stopped\. The model is as it was\. It still costs /)
})

test('a refusal says why, and leaves the model to be made again', async (t) => {
  const home = await makingHome(t)
  const { e, make, model, ended } = home.start()
  home.service.next.failure = { code: 'providerError', message: 'No shape in it.' }
  const card = await make({ words: 'a red chair', tier: 'best' })
  const run = await ended(card.run)
  const { state, line, cost } = model((card.data as { model: string }).model)
  assert.deepEqual([state, cost, run.cost], ['failed', 0, undefined])
  assert.match(line ?? '', /^Couldn’t make it: .*Runware said: “No shape in it\.” ./)
  assert.equal(run.error?.line, line)
  assert.equal(e.tasks.get(card.task ?? '')?.state, 'failed')
})

test('a model of which only a part came isn’t kept, and is charged', async (t) => {
  const home = await makingHome(t)
  const { make, model, ended } = home.start()
  home.service.next.result = home.service.next.result.subarray(0, 60_000)
  const card = await make({ words: 'a red chair', tier: 'best' })
  const run = await ended(card.run)
  const { state, line, cost } = model((card.data as { model: string }).model)
  assert.deepEqual([state, cost, run.cost], ['failed', 0.05, 0.05])
  assert.equal(line, 'Couldn’t make it: Only a part of the model came back')
})

test('a photo is kept and sent no larger than makers use, and serves again', async (t) => {
  const home = await makingHome(t)
  const { make, draw, model, file, ended } = home.start()
  const first = await make({ photo: await draw('Red-chair_side.PNG') })
  await ended(first.run)
  const { model: id } = first.data as { model: string }
  const { name, from } = model(id)
  assert.deepEqual([name, from.way], ['Red chair side', 'From a photo'])
  const own = readFileSync(file('Red chair side/made-from/photo.png'))
  assert.deepEqual(pictureSizeIn(own), { w: 1536, h: 768 })

  await ended((await make({ model: id })).run)
  const tasks = home.service.tasks.filter(({ taskType }) => taskType === '3dInference')
  const [before, again] = tasks.map(({ inputs }) => JSON.stringify(inputs))
  assert.ok(before && before === again, 'the same photo is sent')
  assert.equal(model(id).current, 2)
})

for (const end of ['landing', 'Stop'] as const) {
  test(`a ${end} waits for a disk that is unplugged, and is charged once`, async (t) => {
    const home = await makingHome(t)
    const { e } = home.start()
    const disk = join(e.store.paths.home, 'disk')
    const unplugged = `${disk}-unplugged`
    mkdirSync(disk)
    e.store.settings.set('paths.work', join(disk, 'work'))
    const { make, model, models, file, within, ended } = home.start()
    home.service.next.polls = 1_000_000
    const card = await make({ words: 'a red chair' })
    const { model: id } = card.data as { model: string }
    await waitFor(() => home.service.jobs.size || undefined)
    renameSync(disk, unplugged)
    if (end === 'Stop') within(() => stopMake(id))
    for (const job of home.service.jobs.values()) job.polls = 0
    await setTimeout(200)
    assert.equal(existsSync(disk), false, 'no folder takes its place')
    renameSync(unplugged, disk)

    const { state, cost } = await ended(card.run)
    if (end === 'Stop') {
      assert.deepEqual([state, cost, models().length], ['stopped', 0.05 + 0.06, 0])
    } else {
      assert.deepEqual([state, cost, model(id).cost], ['worked', 0.1, 0.1])
      assert.deepEqual(readFileSync(file('Red chair/v1.glb')), home.service.next.result)
    }
  })
}
