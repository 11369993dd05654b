import { setImmediate } from 'node:timers/promises'
import { type Problem, TessaryError } from '#packages/contracts'
import { onAThread } from '#packages/os'
import type { GLB_JOBS } from './jobs.ts'

type Jobs = typeof GLB_JOBS

export interface JobRequest {
  job: keyof Jobs
  input: unknown[]
}

export type JobAnswer =
  { answer: unknown; refusal?: undefined } | { refusal: Problem & { status: number } }

/** So many bytes are copied at once: everybody else in the engine waits meanwhile. */
const STEP = 250_000

/** Bytes come back as a `Uint8Array`, whatever they were. */
export async function onGlbThread<Job extends keyof Jobs>(
  job: Job,
  ...input: Parameters<Jobs[Job]>
): Promise<Awaited<ReturnType<Jobs[Job]>>> {
  const request: JobRequest = { job, input: await Promise.all(input.map(shared)) }
  const posted = await onAThread<JobAnswer>(new URL('./glb-thread.ts', import.meta.url), request)
  if (posted.refusal) throw new TessaryError(posted.refusal.line, posted.refusal)
  return posted.answer as Awaited<ReturnType<Jobs[Job]>>
}

/** What a thread can read without one more copy. */
async function shared(value: unknown): Promise<unknown> {
  if (!(value instanceof Uint8Array)) return value
  const copy = new Uint8Array(new SharedArrayBuffer(value.length))
  for (let at = 0; at < value.length; at += STEP) {
    copy.set(value.subarray(at, at + STEP), at)
    await setImmediate()
  }
  return copy
}

export function bufferOf({ buffer, byteOffset, byteLength }: Uint8Array): Buffer {
  return Buffer.from(buffer, byteOffset, byteLength)
}
