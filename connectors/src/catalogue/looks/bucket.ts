import { bucketOf, presign, s3 } from '#packages/bucket'
import { type LookResult, Offline, Refused } from '#packages/engine'
import { Ids } from '#packages/store'
import type { Look } from './look.ts'

const WAIT_MS = 15_000
/** In seconds. */
const LINK = 60

/**
 * A tiny file is put, read by its link and deleted: all that will be done with clips. It is deleted
 * first of all, which proves the key and leaves nothing for a look that gets no further.
 */
export const bucket: Look = async ({ token, ...fields }, { f }) => {
  const place = bucketOf(fields, token)
  if (!place) return no('Give the bucket’s name and the key’s ID too, and an address that works.')
  const { bucket: name } = place
  const key = `the-tessary/check-${Ids.hex(8)}.txt`
  const options = () => ({ fetch: f, signal: AbortSignal.timeout(WAIT_MS) })
  const body = new Blob(['The Tessary checks whether it can put a file here.'])

  const first = await s3(place, 'DELETE', key, options())
  if (!first.ok) return refusal(first, name)
  const put = await s3(place, 'PUT', key, { ...options(), body, type: 'text/plain' })
  if (!put.ok) return refusal(put, name)
  const read = await f(presign(place, key, LINK), { signal: AbortSignal.timeout(WAIT_MS) }).catch(
    () => undefined,
  )
  const deleted = await s3(place, 'DELETE', key, options())
  if (!read?.ok) return no(`A file in “${name}” can’t be read by a link: allow the key to read.`)
  if (!deleted.ok) return refusal(deleted, name)
  return {
    ok: true,
    who: name,
    seen: 'We put a tiny file there, read it by a link and deleted it.',
  }
}

/** S3 tells the region of a bucket that was asked for in another one. */
async function refusal(answer: Response, name: string): Promise<LookResult> {
  const region = answer.headers.get('x-amz-bucket-region')
  const code = /<Code>(\w+)</.exec(await answer.text())?.[1]
  if (answer.status >= 500 || answer.status === 429) throw new Offline(code)
  if (code === 'NoSuchBucket') return no(`There is no bucket called “${name}” there.`)
  if (code === 'AccessDenied') return no(`The key may not put and delete files in “${name}”.`)
  if (region && answer.status < 403) return no(`“${name}” is in the region ${region}: give that.`)
  throw new Refused(code)
}

function no(said: string): LookResult {
  return { ok: false, error: 'wrong_key', said }
}
