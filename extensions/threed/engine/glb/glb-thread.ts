/* Works one change of a model out and posts its answer, or the refusal as data: an error would lose its status. */
import { parentPort, workerData } from 'node:worker_threads'
import { TessaryError } from '#packages/contracts'
import { damaged } from './damaged.ts'
import { GLB_JOBS } from './jobs.ts'
import type { JobAnswer, JobRequest } from './on-glb-thread.ts'

/** Each has its bytes in memory of its own. */
type Answer = Uint8Array | { glb: Uint8Array }

const { job, input } = workerData as JobRequest

try {
  const work = GLB_JOBS[job] as (...input: unknown[]) => Answer | Promise<Answer>
  const answer = await work(...input)
  const bytes = answer instanceof Uint8Array ? answer : answer.glb
  // Handed over, not copied.
  post({ answer }, [bytes.buffer as ArrayBuffer])
} catch (error) {
  const refusal = isOfFile(error) ? damaged(error.message) : error
  if (!(refusal instanceof TessaryError)) throw refusal
  post({ refusal: { ...refusal.problem, status: refusal.status } })
}

/** JSON that ends half-way, or a list that is none. */
function isOfFile(error: unknown): error is Error {
  return error instanceof SyntaxError || error instanceof TypeError
}

function post(answer: JobAnswer, handedOver: ArrayBuffer[] = []) {
  parentPort?.postMessage(answer, handedOver)
}
