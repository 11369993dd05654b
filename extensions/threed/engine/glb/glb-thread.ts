/* Works one change of a model out and posts its answer, or the refusal as data: an error would lose its status. */
import { parentPort, workerData } from 'node:worker_threads'
import { TessaryError } from '#packages/contracts'
import { GLB_JOBS } from './jobs.ts'
import type { JobAnswer, JobRequest } from './on-glb-thread.ts'

const { job, input } = workerData as JobRequest

try {
  const work = GLB_JOBS[job] as (...input: unknown[]) => unknown
  post({ answer: await work(...input) })
} catch (error) {
  if (!(error instanceof TessaryError)) throw error
  post({ refusal: { ...error.problem, status: error.status } })
}

function post(answer: JobAnswer) {
  parentPort?.postMessage(answer)
}
