import assert from 'node:assert/strict'
import { test } from 'node:test'
import { bucketIn, bucketOf } from '#packages/bucket'
import { s3Server } from '../../../../tests/fakes/s3.ts'
import { testServices } from '../../accounts/test-services.ts'

test('a bucket is connected once a file can be put, read and deleted there', async (t) => {
  const server = await s3Server(t)
  const { bucket, accessKeyId, region, endpoint, secretAccessKey } = server.bucket
  const { services, entry } = await testServices(t, { fetch })
  const connect = async (name: string, secret = secretAccessKey) => {
    await services.connect('bucket', { keys: [name, endpoint, region, accessKeyId, secret] })
    await services.settled()
  }

  await connect('other')
  assert.equal((await entry('bucket'))?.said, 'There is no bucket called “other” there.')
  await connect(bucket, 'wrong')
  assert.equal((await entry('bucket'))?.state, 'not_connected')

  await connect(bucket)
  const { state, who } = (await entry('bucket')) ?? {}
  assert.deepEqual(
    { state, who, left: server.objects.size },
    {
      state: 'connected',
      who: 'clips',
      left: 0,
    },
  )
  const connected = bucketOf(await services.fieldsKept('bucket'), await services.keyOf('bucket'))
  assert.deepEqual(connected, server.bucket)
  assert.deepEqual(bucketIn(server.env), server.bucket)

  await services.lookAgain()
  assert.equal((await entry('bucket'))?.failed, undefined)
  assert.equal(server.objects.size, 0, 'a look that gets no further leaves nothing')
  server.refuses(403, 'InvalidAccessKeyId')
  await services.lookAgain()
  assert.equal((await entry('bucket'))?.failed, true)
})

test('the environment’s key never goes with an account’s bucket', () => {
  const env = { AWS_ACCESS_KEY_ID: 'a', AWS_SECRET_ACCESS_KEY: 's' }
  assert.equal(bucketIn(env), undefined)
  assert.deepEqual(bucketIn({ ...env, S3_BUCKET: 'clips', S3_ENDPOINT: 'r2.test' }), {
    bucket: 'clips',
    accessKeyId: 'a',
    secretAccessKey: 's',
    region: 'us-east-1',
    endpoint: 'https://r2.test',
  })
  assert.equal(bucketOf({ bucket: 'b', keyId: 'k', endpoint: 'not an address' }, 's'), undefined)
})
