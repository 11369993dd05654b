import { createHash, createHmac } from 'node:crypto'
import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { TestContext } from 'node:test'
import type { Bucket } from '#packages/bucket'
import { Clock } from '#packages/store'

/** A signature counts for as long after its time: https://docs.aws.amazon.com/AmazonS3/latest/API/ErrorResponses.html */
const SKEW_MS = 15 * 60_000

class Refusal extends Error {
  code: string
  status: number

  constructor(status: number, code: string, message = code) {
    super(message)
    this.status = status
    this.code = code
  }
}

/**
 * One bucket on the loopback address, which checks every signature as S3 does and says no in its XML.
 *
 *     const s3 = await s3Server(t)
 *     await uploadTo(s3.bucket)
 *     s3.objects.get('a/clip.mp4')?.type
 *
 * An engine in a process of its own finds it by the variables of `s3.env`.
 */
export async function s3Server(t: TestContext) {
  const objects = new Map<string, { type?: string; bytes: Buffer }>()
  const requests: string[] = []
  const refusals: Refusal[] = []
  const bucket = {
    bucket: 'clips',
    accessKeyId: 'AKIDEXAMPLE',
    secretAccessKey: 'wJalrXUtnFEMI',
    region: 'eu-central-1',
    endpoint: '',
  } satisfies Bucket

  async function serve(request: IncomingMessage, response: ServerResponse) {
    const { method = '', url = '', headers } = request
    const [path = '', query = ''] = url.split('?')
    const pieces: Buffer[] = []
    for await (const piece of request) pieces.push(piece)
    const body = Buffer.concat(pieces)
    const [, name, ...segments] = path.split('/')
    const key = decodeURIComponent(segments.join('/'))
    requests.push(`${method} ${key}`)

    const planned = refusals.shift()
    if (planned) throw planned
    checkSignature({ method, path, query, headers, body }, bucket)
    if (name !== bucket.bucket) throw new Refusal(404, 'NoSuchBucket')
    const object = objects.get(key)
    if (method === 'DELETE') {
      objects.delete(key)
      // S3 says so of an object that was never there, too.
      return response.writeHead(204).end()
    }
    if (method === 'PUT') {
      if (!headers['content-length']) throw new Refusal(411, 'MissingContentLength')
      objects.set(key, { type: headers['content-type'], bytes: body })
      return response.end()
    }
    if (!object) throw new Refusal(404, 'NoSuchKey', 'The specified key does not exist.')
    response.writeHead(200, {
      'content-type': object.type ?? 'binary/octet-stream',
      'content-length': object.bytes.length,
    })
    return response.end(method === 'HEAD' ? undefined : object.bytes)
  }

  const server = createServer((request, response) => {
    serve(request, response).catch((error) => {
      if (!(error instanceof Refusal)) return response.destroy()
      const { status, code, message } = error
      const xml = `<?xml version="1.0" encoding="UTF-8"?>\n<Error><Code>${code}</Code><Message>${message}</Message></Error>`
      response.writeHead(status, { 'content-type': 'application/xml' })
      return response.end(request.method === 'HEAD' || !code ? undefined : xml)
    })
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  bucket.endpoint = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  t.after(() => {
    server.closeAllConnections()
    server.close()
  })

  return {
    bucket,
    objects,
    /** "PUT a/clip.mp4" */
    requests,
    /** It answers the next request so; without a code there is no body. */
    refuses: (status: number, code = '') => void refusals.push(new Refusal(status, code)),
    env: {
      S3_BUCKET: bucket.bucket,
      S3_ACCESS_KEY_ID: bucket.accessKeyId,
      S3_SECRET_ACCESS_KEY: bucket.secretAccessKey,
      S3_REGION: bucket.region,
      S3_ENDPOINT: bucket.endpoint,
    },
  }
}

interface Signed {
  method: string
  path: string
  query: string
  headers: IncomingMessage['headers']
  body: Buffer
}

/** Works the signature out from what arrived, whichever of its two forms it came in. */
function checkSignature({ method, path, query, headers, body }: Signed, bucket: Bucket) {
  const params = new URLSearchParams(query)
  const inLink = params.has('X-Amz-Signature')
  const field = (name: string) => RegExp(`${name}=([^, ]+)`).exec(headers.authorization ?? '')?.[1]
  const [credential, names, signature, date] = inLink
    ? ['Credential', 'SignedHeaders', 'Signature', 'Date'].map((name) =>
        params.get(`X-Amz-${name}`),
      )
    : [field('Credential'), field('SignedHeaders'), field('Signature'), headers['x-amz-date']]
  if (!credential || !names || !signature || !date) throw new Refusal(403, 'AccessDenied')

  const [keyId, ...scope] = credential.split('/')
  if (keyId !== bucket.accessKeyId) throw new Refusal(403, 'InvalidAccessKeyId')
  if (scope[1] !== bucket.region) throw new Refusal(400, 'AuthorizationHeaderMalformed')
  const at = Date.parse(
    String(date).replace(/(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)Z/, '$1-$2-$3T$4:$5:$6Z'),
  )
  const age = Clock.now() - at
  if (inLink && age > Number(params.get('X-Amz-Expires')) * 1000) {
    throw new Refusal(403, 'AccessDenied', 'Request has expired')
  }
  if (!inLink && !(Math.abs(age) < SKEW_MS)) throw new Refusal(403, 'RequestTimeTooSkewed')

  const hash = createHash('sha256').update(body).digest('hex')
  if (!inLink && headers['x-amz-content-sha256'] !== hash) {
    throw new Refusal(400, 'XAmzContentSHA256Mismatch')
  }
  const request = [
    method,
    path,
    query
      .split('&')
      .filter((pair) => pair && !pair.startsWith('X-Amz-Signature='))
      .sort()
      .join('&'),
    ...names.split(';').map((name) => `${name}:${headers[name]}`),
    '',
    names,
    inLink ? 'UNSIGNED-PAYLOAD' : hash,
  ].join('\n')
  const digest = createHash('sha256').update(request).digest('hex')
  const hmac = (key: string | Buffer, text: string) =>
    createHmac('sha256', key).update(text).digest()
  const key = scope.reduce<string | Buffer>(hmac, `AWS4${bucket.secretAccessKey}`)
  const text = ['AWS4-HMAC-SHA256', date, scope.join('/'), digest].join('\n')
  if (hmac(key, text).toString('hex') !== signature) throw new Refusal(403, 'SignatureDoesNotMatch')
}
