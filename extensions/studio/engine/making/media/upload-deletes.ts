import { s3 } from '#packages/bucket'
import { perEngine } from '#packages/engine'
import { storage } from '../../../storage/index.ts'
import { studio } from '../../state/studio.ts'
import { loadKeys, uploadsConfig } from '../models/keys.ts'
import { requestsOf } from '../records/lookups.ts'
import type { PendingDelete, UploadsConfig } from '../types/media.ts'

const PENDING = 's3.pending'
const EVERY_MS = 60 * 60_000

const state = perEngine((e) => e.store.open(storage).state)

/** Notes uploads that are no longer needed; they are deleted as soon as their bucket answers. */
export function queueDeletes(keys: readonly string[], project: string): void {
  const { bucket = null, endpoint = null } = uploadsConfig() ?? {}
  const places = new Map(
    requestsOf(project).flatMap(({ uploads = {}, uploadedTo }) =>
      Object.keys(uploads).map((key) => [key, uploadedTo]),
    ),
  )
  const at = studio().e.store.now()
  const waiting = pending()
  const others = new Set(keys).difference(new Set(waiting.map(({ key }) => key)))
  const added = [...others].map((key) => {
    const place = places.get(key) ?? { bucket, endpoint }
    return { key, ...place, project, at, attempts: 0 }
  })
  state().set(PENDING, [...waiting, ...added])
}

/** Deletes what was noted, of one project or of all. */
export async function drainPending(project?: string): Promise<{ deleted: number; failed: number }> {
  const counts = { deleted: 0, failed: 0 }
  const due = pending().filter((one) => project === undefined || one.project === project)
  if (due.length === 0) return counts
  await loadKeys()
  const config = uploadsConfig()
  if (!config) return counts

  const inUse = keysInUse()
  for (const { key } of due.filter((one) => isIn(config, one))) {
    const isKept = inUse.has(key)
    const isGone = !isKept && (await isDeleted(config, key))
    if (studio().closed.aborted) break
    // Others queue and drain meanwhile: each outcome is written by itself.
    changePending(key, (one) => (isKept || isGone ? [] : [{ ...one, attempts: one.attempts + 1 }]))
    if (!isKept) counts[isGone ? 'deleted' : 'failed']++
  }
  return counts
}

/** Drains now, without being waited for, and every hour. */
export const startUploadSweep = perEngine((e) => {
  const what = 'studio: deleting uploads'
  e.after(0, what, () => drainPending())
  e.every(EVERY_MS, what, () => drainPending())
})

function pending(): PendingDelete[] {
  return state().get<PendingDelete[]>(PENDING, [])
}

function changePending(key: string, next: (one: PendingDelete) => PendingDelete[]) {
  state().set(
    PENDING,
    pending().flatMap((one) => (one.key === key ? next(one) : one)),
  )
}

/** What another bucket says of a key tells nothing. */
function isIn(config: UploadsConfig, { bucket, endpoint }: PendingDelete): boolean {
  if (bucket === null) return true
  return bucket === config.bucket && endpoint === (config.endpoint ?? null)
}

function keysInUse(): Set<string> {
  const requests = studio().requests.all("json_extract(json, '$.uploads') is not null")
  return new Set(requests.flatMap(({ uploads = {} }) => Object.keys(uploads)))
}

async function isDeleted(config: UploadsConfig, key: string): Promise<boolean> {
  const { e, closed } = studio()
  const answer = s3(config, 'DELETE', key, { fetch: e.fetch, signal: closed })
  return answer.then(
    ({ ok, status }) => ok || status === 404,
    () => false,
  )
}
