import assert from 'node:assert/strict'
import { openAsBlob } from 'node:fs'
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, test } from 'node:test'
import { type Bucket, presign, s3, where } from '#packages/bucket'
import { Clock } from '#packages/store'
import { s3Server } from '../../../tests/fakes/s3.ts'
import { signatureOf } from './signature.ts'

afterEach(() => Clock.use(null))

const CLIPS: Bucket = {
  bucket: 'clips',
  accessKeyId: 'AKIDEXAMPLE',
  secretAccessKey: 'secret',
  region: 'eu-central-1',
}

test('a request is signed as the service’s own example has it', () => {
  // https://docs.aws.amazon.com/AmazonS3/latest/API/sigv4-query-string-auth.html
  const query =
    'X-Amz-Algorithm=AWS4-HMAC-SHA256&X-Amz-Credential=AKIAIOSFODNN7EXAMPLE%2F20130524%2Fus-east-1%2Fs3%2Faws4_request&X-Amz-Date=20130524T000000Z&X-Amz-Expires=86400&X-Amz-SignedHeaders=host'
  const headers = { host: 'examplebucket.s3.amazonaws.com' }
  const signature = signatureOf(
    { method: 'GET', path: '/test.txt', query, headers, payload: 'UNSIGNED-PAYLOAD' },
    { at: '20130524T000000Z', scope: '20130524/us-east-1/s3/aws4_request' },
    'wJalrXUtnFEMI/K7MDENG/bPxRfiCYEXAMPLEKEY',
  )
  assert.equal(signature, 'aeeed9bbccd4d02ee5c0109b86d86835f995330da4c265957d157751f604d404')
})

for (const [more, key, address] of [
  [{}, 'a/clip.mp4', 'https://clips.s3.eu-central-1.amazonaws.com/a/clip.mp4'],
  [{ bucket: 'my.clips' }, 'a.mp4', 'https://s3.eu-central-1.amazonaws.com/my.clips/a.mp4'],
  [{ endpoint: 'https://r2.test:8443/ignored/' }, 'a.mp4', 'https://r2.test:8443/clips/a.mp4'],
  [{}, 'ü (1)!.mp4', 'https://clips.s3.eu-central-1.amazonaws.com/%C3%BC%20%281%29%21.mp4'],
] as [Partial<Bucket>, string, string][]) {
  test(`“${key}” lies at ${address}`, () => {
    const { origin, path, host } = where({ ...CLIPS, ...more }, key)
    assert.equal(origin + path, address)
    assert.equal(host, new URL(address).host)
  })
}

test('a file is put, seen, read by link until that expires, and deleted', async (t) => {
  const server = await s3Server(t)
  const { bucket, objects } = server
  const folder = await mkdtemp(join(tmpdir(), 'bucket-'))
  t.after(() => rm(folder, { recursive: true }))
  const file = join(folder, 'clip.mp4')
  await writeFile(file, 'a clip')

  const key = 'the-tessary/projects/p-1/ü (1)!.mp4'
  const body = await openAsBlob(file)
  const put = await s3(bucket, 'PUT', key, { fetch, body, type: 'video/mp4' })
  assert.equal(put.status, 200)
  assert.equal(objects.get(key)?.type, 'video/mp4')
  assert.equal((await s3(bucket, 'HEAD', key, { fetch })).status, 200)

  const link = presign(bucket, key, 60)
  assert.equal(await (await fetch(link)).text(), 'a clip')
  assert.equal((await fetch(link.replace('clips/', 'clips/x'))).status, 403)
  const now = Clock.now()
  Clock.use({ now: () => now + 61_000 })
  assert.equal((await fetch(link)).status, 403)

  assert.equal((await s3(bucket, 'DELETE', key, { fetch })).status, 204)
  assert.equal((await s3(bucket, 'HEAD', key, { fetch })).status, 404)
  const wrong = { ...bucket, secretAccessKey: 'other' }
  const refused = await s3(wrong, 'PUT', key, { fetch, body })
  assert.match(await refused.text(), /<Code>SignatureDoesNotMatch</)
})
