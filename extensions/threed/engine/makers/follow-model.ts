import { mkdir, readFile, rm } from 'node:fs/promises'
import { isRecord, present } from '#packages/contracts'
import { downloadResult, followJob, type RunwareAnswer, runwareJob } from '#packages/models'
import { outsideFetch } from '#packages/os'
import { threed } from '../models/threed.ts'
import type { MadeModel } from '../types/makers.ts'
import { ModelLost } from './errors.ts'
import { explained, wordsOf } from './failures.ts'

const LONGEST_MS = 20 * 60_000
const POLL_MS = 3000

interface FollowOptions {
  signal: AbortSignal
  atOnce?: boolean
  /** Perhaps Runware never had the task. */
  unsure?: boolean
  /** What to throw then, when there is something better to say. */
  never?(): unknown
}

/** Waits for a task and fetches its GLB. */
export async function followModel(
  key: string,
  uuid: string,
  { signal, atOnce, unsure, never }: FollowOptions,
): Promise<MadeModel> {
  const { fetch } = threed().e
  const end = await followJob({
    signal,
    atOnce,
    unsure,
    everyMs: pollMs,
    longestMs: LONGEST_MS,
    ask: runwareJob(key, uuid, { fetch }),
  })
  switch (end.state) {
    case 'never':
      throw never?.() ?? gone(end.error)
    case 'failed':
      throw explained(end.error, 'job')
    case 'lost':
      throw new ModelLost(end.error.message, { cause: explained(end.error, 'job') })
    case 'late':
      throw tookTooLong()
  }
  const glb = await downloadGlb(linkIn(end.result), uuid, signal)
  return present({ glb, cost: costIn(end.result), uuid })
}

/** US dollars, when Runware told them. */
export function costIn({ cost }: RunwareAnswer): number | undefined {
  return typeof cost === 'number' ? cost : undefined
}

async function downloadGlb(url: string, uuid: string, signal: AbortSignal): Promise<Buffer> {
  const { e, cache } = threed()
  const file = cache.path(`${uuid}.glb`)
  await mkdir(cache.root, { recursive: true })
  try {
    await downloadResult({
      url,
      file,
      signal,
      everyMs: pollMs,
      // The link was written by the service.
      fetch: outsideFetch(e.fetch),
      refusal: ({ status }) => new Error(`Couldn’t download the model (HTTP ${status})`),
    })
    return await readFile(file)
  } catch (cause) {
    signal.throwIfAborted()
    throw new ModelLost(cause instanceof Error ? cause.message : String(cause), { cause })
  } finally {
    await rm(file, { force: true })
  }
}

function linkIn({ outputs }: RunwareAnswer): string {
  const files = isRecord(outputs) && Array.isArray(outputs.files) ? outputs.files : []
  const url: unknown = files[0]?.url
  if (typeof url === 'string') return url
  throw new ModelLost('Runware finished without a model to download')
}

function gone(error: unknown) {
  const words = error === undefined ? '' : `: ${wordsOf(error)}`
  return new Error(`Runware no longer has it${words}`)
}

function tookTooLong() {
  const message = 'Runware took over 20 minutes; 3D stopped waiting'
  return new ModelLost(message, {
    failure: { via: 'runware', stage: 'job', code: 'timeout', message },
  })
}

function pollMs() {
  return Number(process.env.THREED_POLL_MS) || POLL_MS
}
