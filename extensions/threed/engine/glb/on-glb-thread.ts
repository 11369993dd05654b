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

/** Bytes come back as a `Uint8Array`, whatever they were. */
export async function onGlbThread<Job extends keyof Jobs>(
  job: Job,
  ...input: Parameters<Jobs[Job]>
): Promise<Awaited<ReturnType<Jobs[Job]>>> {
  const request: JobRequest = { job, input }
  const posted = await onAThread<JobAnswer>(new URL('./glb-thread.ts', import.meta.url), request)
  if (posted.refusal) throw new TessaryError(posted.refusal.line, posted.refusal)
  return posted.answer as Awaited<ReturnType<Jobs[Job]>>
}

export function bufferOf({ buffer, byteOffset, byteLength }: Uint8Array): Buffer {
  return Buffer.from(buffer, byteOffset, byteLength)
}
