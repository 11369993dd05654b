import { openAsBlob } from 'node:fs'
import { bucketIn, presign, s3 } from '#packages/bucket'
import { Ids } from '#packages/store'
import { studio } from '../../state/studio.ts'
import { uploadsConfig } from '../models/keys.ts'
import { getRequest, requestsOf } from '../records/lookups.ts'
import { Unsent } from '../rules/unsent.ts'
import type { PreparedSound, PreparedVideo, UploadsConfig } from '../types/media.ts'
import type { MakingRequest } from '../types/records.ts'

export const UPLOADS_MISSING =
  'Sending a clip needs your upload bucket: add it in Settings › Accounts.'

const KINDS = {
  video: { ending: 'mp4', type: 'video/mp4', word: 'clip' },
  audio: { ending: 'mp3', type: 'audio/mpeg', word: 'sound' },
}

export function uploadsReady(): boolean {
  return uploadsConfig() !== undefined
}

/** Puts a prepared file into the person’s bucket, unless it lies there; gives a link that expires. */
export async function uploadClip(
  request: MakingRequest,
  { path, prepId }: Pick<PreparedVideo | PreparedSound, 'path' | 'prepId' | 'bytes'>,
  { kind = 'video', signal }: { kind?: 'video' | 'audio'; signal?: AbortSignal } = {},
): Promise<string> {
  const config = uploadsConfig()
  if (!config) throw new Error(UPLOADS_MISSING)
  const { fetch } = studio().e
  const folder = `${config.prefix}projects/${request.project}/`

  for (const key of uploadedBefore(request.project, folder, prepId)) {
    const isThere = await s3(config, 'HEAD', key, { fetch, signal }).then(
      ({ ok }) => ok,
      () => false,
    )
    signal?.throwIfAborted()
    if (!isThere) continue
    record(request.id, key, prepId, config)
    return presign(config, key, config.ttlSeconds)
  }

  const { ending, type, word } = KINDS[kind]
  const key = `${folder}${request.id}-${Ids.hex(8)}.${ending}`
  // First, so that what an upload leaves halfway is deleted with its project.
  record(request.id, key, prepId, config)
  const body = await openAsBlob(path)
  const refusal = `Couldn’t upload the ${word} to your bucket`
  const brokeOff = (error: unknown): never => {
    signal?.throwIfAborted()
    studio().e.log(`studio: ${refusal}`, error)
    throw new Unsent(`${refusal}: the connection broke off`, 'bucket')
  }
  const response = await s3(config, 'PUT', key, { fetch, body, type, signal }).catch(brokeOff)
  const answer = await response.text().catch(brokeOff)
  if (!response.ok) {
    tellAccounts(response.status)
    const code = /<Code>([^<]+)<\/Code>/.exec(answer)?.[1] ?? `HTTP ${response.status}`
    throw new Unsent(`${refusal}: ${code}`, 'bucket')
  }
  return presign(config, key, config.ttlSeconds)
}

/** The keys of all that a project’s requests uploaded, each once. */
export function projectUploadKeys(project: string): string[] {
  const keys = requestsOf(project).flatMap(({ uploads = {} }) => Object.keys(uploads))
  return [...new Set(keys)]
}

/** Where the project’s requests put the same file, the latest first. */
function uploadedBefore(project: string, folder: UploadsConfig['prefix'], prepId: string) {
  const uploads = requestsOf(project)
    .toReversed()
    .flatMap(({ uploads = {} }) => Object.entries(uploads))
  const keys = uploads.flatMap(([key, id]) => (id === prepId && key.startsWith(folder) ? key : []))
  return new Set(keys)
}

function record(id: string, key: string, prepId: string, config: UploadsConfig) {
  const request = getRequest(id)
  if (!request) return
  const { bucket, endpoint = null } = config
  const uploads = { ...request.uploads, [key]: prepId }
  studio().requests.put({ ...request, uploads, uploadedTo: { bucket, endpoint } })
}

/** The bucket of the environment is none of the accounts. */
function tellAccounts(status: number) {
  if (![401, 403].includes(status) || bucketIn(process.env)) return
  studio().e.hooks.connections?.stopped('bucket')
}
