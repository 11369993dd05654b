import { ALGORITHM, signatureOf, signingScope } from './signature.ts'
import type { Bucket } from './types.ts'
import { encoded, where } from './where.ts'

/** The most that the service takes. */
const WEEK = 7 * 24 * 60 * 60

/** A link by which anybody can read the object for so many seconds, a week at most. */
export function presign(bucket: Bucket, key: string, seconds: number): string {
  const { host, origin, path } = where(bucket, key)
  const signing = signingScope(bucket)
  const query = Object.entries({
    'X-Amz-Algorithm': ALGORITHM,
    'X-Amz-Credential': `${bucket.accessKeyId}/${signing.scope}`,
    'X-Amz-Date': signing.at,
    'X-Amz-Expires': String(Math.min(seconds, WEEK)),
    'X-Amz-SignedHeaders': 'host',
  })
    .map(([name, value]) => `${name}=${encoded(value)}`)
    .join('&')
  const request = { method: 'GET', path, query, headers: { host }, payload: 'UNSIGNED-PAYLOAD' }
  const signature = signatureOf(request, signing, bucket.secretAccessKey)
  return `${origin}${path}?${query}&X-Amz-Signature=${signature}`
}
