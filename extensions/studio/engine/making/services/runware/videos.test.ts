import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { test } from 'node:test'
import { balanceAt } from '../../models/balance-at.ts'
import type { ProviderCall } from '../../types/run.ts'
import { resumeRunware } from '../resume.ts'
import { testRun } from '../test-run.ts'
import { testServices } from '../test-services.ts'
import { makeOnRunware } from './make-video.ts'

const call: ProviderCall = {
  method: 'POST',
  path: '',
  expect: 'json',
  body: {
    taskType: 'videoInference',
    model: 'maker:1@1',
    deliveryMethod: 'async',
    includeCost: true,
  },
}
const refusal = { code: 'invalidWidth', message: 'Invalid width.', parameter: 'width' }

test('a video comes though its answer got lost, the polls were refused and the download broke', async (t) => {
  const { folder, here, runware } = await testServices(t)
  runware.meets('taken', 'lost', { ...refusal, status: 429 })
  runware.broken = 1
  const { ctx, refs, calls } = testRun(folder, { task: 'anim' })
  const { outputs, generationId, ...result } = await here(() => makeOnRunware(ctx, call))
  assert.equal(readFileSync(outputs[0]?.file ?? '', 'utf8'), 'a video')
  assert.partialDeepStrictEqual(result, { cost: 0.5, costSource: 'inline', provider: 'Runware' })
  assert.deepEqual({ refs, out: calls.out }, { refs: [generationId], out: 0 })
})

test('what is left at Runware is read anew once a video is paid', async (t) => {
  const { folder, here, runware } = await testServices(t)
  const balance = () => here(() => balanceAt('runware'))
  const before = await balance()
  runware.account.balance = 9.5
  const meanwhile = await balance()
  await here(() => makeOnRunware(testRun(folder, { task: 'anim' }).ctx, call))
  assert.deepEqual([before, meanwhile, await balance()], [10, 10, 9.5])
})

for (const [why, mishap, failure] of [
  ['was refused', refusal, { parameter: 'width', stage: 'send', status: 400 }],
  ['never came there', 'lost', { message: "Couldn't reach Runware", stage: 'send' }],
] as const) {
  test(`a task that ${why} cost nothing`, async (t) => {
    const { folder, here, runware } = await testServices(t)
    runware.meets(mishap)
    const { ctx, refs } = testRun(folder, { task: 'anim' })
    const error = await here(() => makeOnRunware(ctx, call)).catch((reason) => reason)
    assert.partialDeepStrictEqual(error.failure, failure)
    assert.deepEqual({ count: refs.length, last: refs.at(-1) }, { count: 2, last: undefined })
  })
}

test('a task that fails says so in Runware’s words, and one that isn’t there is let go of', async (t) => {
  const { folder, here, runware } = await testServices(t)
  runware.next.failure = { code: 'providerError', message: 'No faces, please.' }
  const { ctx, refs } = testRun(folder, { task: 'anim' })
  await assert.rejects(
    here(() => makeOnRunware(ctx, call)),
    { name: 'VideoFailed', message: 'Runware: No faces, please.', charged: 0 },
  )
  const unknown = '00000000-0000-4000-8000-000000000000'
  await assert.rejects(
    here(() => resumeRunware(ctx, unknown)),
    /Interrupted/,
  )
  assert.equal(refs.at(-1), undefined)

  // Runware had this one, and has forgotten it: the estimate stands.
  const sent = testRun(folder, { task: 'anim' })
  sent.ctx.run.progress = 0.01
  await assert.rejects(
    here(() => resumeRunware(sent.ctx, unknown)),
    /Task not found/,
  )
  assert.deepEqual(sent.refs, [])
})
