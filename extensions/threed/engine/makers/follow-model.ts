import { mkdir, readFile, rm } from 'node:fs/promises'
import { isRecord, messageOf, present } from '#packages/contracts'
import { downloadResult, followJob, type RunwareAnswer, runwareJob } from '#packages/models'
import { outsideFetch } from '#packages/os'
import { threed } from '../models/threed.ts'
import { whenDiskReady } from '../models/when-disk-ready.ts'
import type { MadeModel } from '../types/makers.ts'
import { ModelLost } from './errors.ts'
import { explained, wordsOf } from './failures.ts'
import { pollMs } from './poll-ms.ts'

const LONGEST_MS = 20 * 60_000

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
  const glb = await downloadGlb(end.result, uuid, signal)
  return present({ glb, cost: costIn(end.result), uuid })
}

/** US dollars, when Runware told them. */
export function costIn({ cost }: RunwareAnswer): number | undefined {
  return typeof cost === 'number' && cost >= 0 ? cost : undefined
}

async function downloadGlb(
  result: RunwareAnswer,
  uuid: string,
  signal: AbortSignal,
): Promise<Buffer> {
  const { e, cache } = threed()
  const url = linkIn(result)
  const file = cache.path(`${uuid}.glb`)
  try {
    return await whenDiskReady(signal, async () => {
      await mkdir(cache.root, { recursive: true })
      await downloadResult({
        url,
        file,
        signal,
        everyMs: pollMs,
        // The link was written by the service.
        fetch: outsideFetch(e.fetch),
        refusal: ({ status }) => new Error(`Couldn’t download the model (HTTP ${status})`),
      })
      return readFile(file)
    })
  } catch (cause) {
    // After a Stop too: it tells what that cost.
    throw new ModelLost(messageOf(cause), { cause, cost: costIn(result) })
  } finally {
    await rm(file, { force: true })
  }
}

function linkIn(result: RunwareAnswer): string {
  const { outputs } = result
  const files = isRecord(outputs) && Array.isArray(outputs.files) ? outputs.files : []
  const url: unknown = files[0]?.url
  if (typeof url === 'string') return url
  throw new ModelLost('Runware finished without a model to download', { cost: costIn(result) })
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
