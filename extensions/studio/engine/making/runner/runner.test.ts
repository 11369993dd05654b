import assert from 'node:assert/strict'
import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { after, before, test } from 'node:test'
import type { Engine } from '#packages/engine'
import { library } from '../../library/library.ts'
import { trashItem } from '../../pipeline/trash.ts'
import { hooks } from '../../state/hooks.ts'
import { absOf } from '../../state/paths.ts'
import { studio } from '../../state/studio.ts'
import { testMedia } from '../../test-media.ts'
import { getOutput, getRequest, outputsOf } from '../records/lookups.ts'
import type { MakingRequest } from '../types/records.ts'
import { cancelRequest } from './cancel-request.ts'
import { deleteProject } from './delete-project.ts'
import { keepOutput } from './keep-output.ts'
import { queueRequest } from './queue-request.ts'
import { made, testRequest } from './test-request.ts'

const APP = join(import.meta.dirname, '../../..')

before(() => {
  process.env.AI_MOCK = '1'
  process.env.AI_MOCK_SPEED = '100'
})
after(() => {
  delete process.env.AI_MOCK
  delete process.env.AI_MOCK_SPEED
})

test('two pictures land in the project, and the run ends with what they cost', async (t) => {
  const { e, here } = await testMedia(t, APP)
  await here(async () => {
    const [request] = await made(e, testRequest(e, { params: { count: 2 } }))
    const { folder } = studio().projects.get(request?.project ?? '') ?? {}
    assert.deepEqual(filesOf(folder), ['1-1.jpg', '1-2.jpg'])
    assert.deepEqual(
      outputsOf(request?.id ?? '').map(({ width, height, path }) => ({ width, height, path })),
      [1, 2].map((n) => ({ width: 1024, height: 1024, path: `Studio/${folder}/1-${n}.jpg` })),
    )
    const { state, cost, provider, made: things } = e.runs.get(request?.run ?? '') ?? {}
    assert.deepEqual(
      { state, cost, provider, things: things?.map(({ title }) => title) },
      { state: 'worked', cost: 0.4, provider: 'OpenRouter', things: ['Chairs 1.1', 'Chairs 1.2'] },
    )
    assert.equal(e.models.ledger.monthOf('openrouter')?.total, 0.4)
    assert.deepEqual(readdirSync(studio().dirs.requests), [])
  })
})

test('results wait for a disk that is unplugged, or full for a moment', async (t) => {
  const { e, here } = await testMedia(t, APP)
  const fails = (message: string) => () => {
    throw new Error(message)
  }
  await here(async () => {
    const request = testRequest(e)
    const full = fails('ENOSPC: no space left on device, mkdir')
    const describing = t.mock.method(hooks, 'outputThumb').mock
    describing.mockImplementationOnce(full)
    const needing = t.mock.method(e.store, 'needWork', fails('The work folder is away')).mock
    const making = made(e, request)
    await once(() => needing.callCount() > 1)
    needing.restore()
    const [ended] = await making
    assert.deepEqual([ended?.status, outputsOf(request.id)[0]?.width], ['done', 1024])
    assert.equal(describing.callCount(), 2)
  })
})

test('a failure tells the run why, and that nothing was charged', async (t) => {
  const { e, here } = await testMedia(t, APP)
  await here(async () => {
    const prompt = '[mock:fail:ratelimit] x'
    const [request] = await made(e, testRequest(e, { prompt }))
    assert.deepEqual([request?.status, request?.cost], ['error', null])
    const { state, error, cost } = e.runs.get(request?.run ?? '') ?? {}
    assert.deepEqual({ state, cost }, { state: 'failed', cost: undefined })
    assert.match(error?.line ?? '', /^Google AI Studio .* is limiting how often .* Not charged\.$/)
  })
})

test('an attachment that is gone is no service’s fault', async (t) => {
  const { e, here } = await testMedia(t, APP)
  await here(async () => {
    const attachments = [{ kind: 'file', fileId: 'in-none' }] as const
    const [request] = await made(e, testRequest(e, { attachments: [...attachments] }))
    const { error } = e.runs.get(request?.run ?? '') ?? {}
    assert.equal(
      error?.line,
      'Nano Banana 2.1 couldn’t use one of your attachments. Studio said: “An attached sound was deleted”. Not charged.',
    )
  })
})

test('versions that are made at once keep apart, and results for other apps go to the Library', async (t) => {
  const { e, here } = await testMedia(t, APP)
  await here(async () => {
    const first = testRequest(e, { toLibrary: true })
    const project = studio().projects.get(first.project) ?? undefined
    const again = () => testRequest(e, { head: first.id }, project)
    await made(e, first, again(), again())
    assert.deepEqual(filesOf(project?.folder), ['1-1-v2.jpg', '1-1-v3.jpg'])

    const [output] = outputsOf(first.id)
    const item = library().get(output?.kept ?? '')
    assert.deepEqual(
      { title: item?.title, from: item?.from?.label, path: item?.path },
      { title: 'Chairs 1.1', from: 'Made in Studio', path: output?.path },
    )
    const twice = await Promise.all([1, 2].map(() => keepOutput(`${first.id}-1`)))
    assert.deepEqual(
      twice.map((ref) => ref?.id),
      [1, 2].map(() => `studio:${item?.id}`),
    )
    await trashItem(item?.id ?? '')
    assert.equal(existsSync(absOf(getOutput(`${first.id}-1`)?.path ?? '')), true)
    await keepOutput(`${first.id}-1`)
    assert.equal(library().get(item?.id ?? '')?.state, undefined)

    await deleteProject(first.project)
    assert.equal(existsSync(absOf(output?.path ?? '')), true)
    assert.equal(filesOf(project?.folder).length, 0)
    assert.equal(studio().outputs.count() + studio().requests.count(), 0)
  })
})

for (const [why, stop] of [
  ['the request', ({ id }: MakingRequest) => cancelRequest(id)],
  ['its run', ({ run = '' }: MakingRequest, e: Engine) => e.runs.stop(run)],
  ['its project', ({ project }: MakingRequest) => deleteProject(project)],
] as const) {
  test(`stopping ${why} ends what waits and what is being made, with no result`, async (t) => {
    const { e, here } = await testMedia(t, APP)
    await here(async () => {
      const going = testRequest(e, { task: 'anim', part: 'v-words', params: { seconds: 60 } })
      queueRequest(going.id)
      await e.jobs.tick()
      await once(() => getRequest(going.id)?.status === 'running')
      const waiting = testRequest(e)
      queueRequest(waiting.id)

      for (const request of [going, waiting]) {
        await stop(request, e)
        const status = getRequest(request.id)?.status
        assert.equal(status, why === 'its project' ? undefined : 'canceled')
        assert.equal(e.runs.get(request.run ?? '')?.state, 'stopped')
        assert.ok(e.runs.stepsOf(request.run ?? '').every((step) => step.state === 'failed'))
      }
      await e.jobs.tick()
      assert.equal(cancelRequest(going.id), false)
      assert.equal(studio().outputs.count(), 0)
      assert.equal(e.models.ledger.month().total, 0)
    })
  })
}

function filesOf(folder = 'none'): string[] {
  const path = join(studio().dirs.studio, folder)
  return existsSync(path) ? readdirSync(path).sort() : []
}

async function once(holds: () => boolean) {
  while (!holds()) await new Promise(setImmediate)
}
