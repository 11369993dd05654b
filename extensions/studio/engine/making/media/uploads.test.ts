import assert from 'node:assert/strict'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import type { ConnectionsHook } from '#packages/engine'
import { s3Server } from '../../../../../tests/fakes/s3.ts'
import { studio } from '../../state/studio.ts'
import { testMedia } from '../../test-media.ts'
import { loadKeys } from '../models/keys.ts'
import { getRequest } from '../records/lookups.ts'
import type { MakingRequest } from '../types/records.ts'
import { drainPending, queueDeletes } from './upload-deletes.ts'
import { projectUploadKeys, uploadClip } from './uploads.ts'

/** A project with two requests, and a connected bucket. */
async function scene(t: TestContext) {
  const { e, folder, here } = await testMedia(t)
  const server = await s3Server(t)
  const { bucket } = server
  const stops: string[] = []
  e.hooks.connections = {
    accounts: (id) => (id === 'bucket' ? ['clips'] : []),
    fields: async () => ({ ...bucket, keyId: bucket.accessKeyId }),
    key: async () => bucket.secretAccessKey,
    stopped: (id) => void stops.push(id),
  } as Partial<ConnectionsHook> as ConnectionsHook
  // The test engine answers for all services by itself.
  t.mock.method(e, 'fetch', fetch)
  const path = join(folder, 'send-0.mp4')
  writeFileSync(path, 'a clip')
  const requests = ['rq-1', 'rq-2'].map((id, at) => ({ id, project: 'pr-1', at }) as MakingRequest)
  await here(async () => {
    for (const request of requests) studio().requests.put(request)
    await loadKeys()
  })
  const [one, two] = requests as [MakingRequest, MakingRequest]
  return { e, here, server, stops, one, two, file: { path, prepId: 'p-1', bytes: 6 } }
}

test('a clip is uploaded once for a project, and deleted with it', async (t) => {
  const { here, server, one, two, file } = await scene(t)
  const { objects, requests } = server
  const link = await here(() => uploadClip(one, file))
  assert.equal(await (await fetch(link)).text(), 'a clip')
  const [key = ''] = objects.keys()
  assert.match(key, /^the-tessary\/projects\/pr-1\/rq-1-[0-9a-f]{16}\.mp4$/)

  requests.length = 0
  await here(() => uploadClip(two, file))
  assert.deepEqual(requests, [`HEAD ${key}`])
  objects.clear()
  await here(() => uploadClip(two, file))
  assert.equal(objects.size, 1)
  const keys = here(() => projectUploadKeys('pr-1'))
  assert.equal(keys.length, 2)

  // While a record names them nobody deletes them.
  here(() => queueDeletes([key], 'pr-1'))
  assert.deepEqual(await here(() => drainPending()), { deleted: 0, failed: 0 })
  assert.deepEqual(await here(() => drainPending()), { deleted: 0, failed: 0 })

  here(() => {
    queueDeletes(keys, 'pr-1')
    for (const { id } of [one, two]) studio().requests.del(id)
  })
  assert.deepEqual(await here(() => drainPending('pr-2')), { deleted: 0, failed: 0 })
  server.refuses(503)
  const draining = here(() => drainPending('pr-1'))
  here(() => queueDeletes(['the-tessary/projects/pr-3/late.mp4'], 'pr-3'))
  assert.deepEqual(await draining, { deleted: 1, failed: 1 })
  // The one that failed, and the one that was noted meanwhile.
  assert.deepEqual(await here(() => drainPending()), { deleted: 2, failed: 0 })
  assert.equal(objects.size, 0)
})

test('another service’s bucket isn’t asked, and keeps the deletion waiting', async (t) => {
  const { here, server, one, file } = await scene(t)
  await here(() => uploadClip(one, file))
  const { endpoint } = server.bucket
  server.bucket.endpoint = 'https://other.example'
  await here(loadKeys)
  // The person connected another bucket before the project was deleted.
  here(() => {
    queueDeletes(projectUploadKeys('pr-1'), 'pr-1')
    studio().requests.del(one.id)
  })
  assert.deepEqual(await here(() => drainPending()), { deleted: 0, failed: 0 })
  server.bucket.endpoint = endpoint
  assert.deepEqual(await here(() => drainPending()), { deleted: 1, failed: 0 })
  assert.equal(server.objects.size, 0)
})

test('a refused upload says why, tells Accounts, and is deleted with its project', async (t) => {
  const { e, here, server, stops, one, file } = await scene(t)
  server.refuses(403, 'AccessDenied')
  await assert.rejects(
    here(() => uploadClip(one, file, { kind: 'audio' })),
    {
      message: 'Couldn’t upload the sound to your bucket: AccessDenied',
    },
  )
  assert.deepEqual(stops, ['bucket'])
  assert.equal(Object.keys(here(() => getRequest(one.id))?.uploads ?? {}).length, 1)
  server.objects.clear()
  // The look whether it lies there already, then the upload.
  server.refuses(404)
  server.refuses(500)
  await assert.rejects(
    here(() => uploadClip(one, file)),
    /your bucket: HTTP 500$/,
  )
  t.mock.method(e, 'fetch', async () => Promise.reject(new TypeError('fetch failed')))
  await assert.rejects(
    here(() => uploadClip(one, file)),
    { message: 'Couldn’t upload the clip to your bucket: the connection broke off' },
  )
  assert.deepEqual(stops, ['bucket'])
})
