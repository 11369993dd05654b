import type { FetchLike } from '#packages/store'
import { type RunwareAnswer, RunwareError, runwareRequest } from '../providers/runware-api.ts'
import type { JobAnswer } from './follow-job.ts'

/**
 * Asks Runware for a task that was sent for asynchronous delivery: the `ask` of `followJob`. The
 * task’s UUID is ours, so this works when the answer to the task itself was lost, too.
 */
export function runwareJob(key: string, taskUUID: string, { fetch }: { fetch: FetchLike }) {
  return async (signal: AbortSignal): Promise<JobAnswer<RunwareAnswer>> => {
    const poll = { taskType: 'getResponse', taskUUID }
    const [answer = {}] = await runwareRequest(key, [poll], { fetch, signal })
    const { status, taskType, progress, outputs } = answer
    if (status === 'success' || hasFiles(outputs)) return { state: 'done', result: answer }
    if (status === 'error') return { state: 'failed', error: failureIn(answer) }
    // Of a task that it doesn’t know it has nothing to say, or only repeats the question.
    if (!status && (!taskType || taskType === 'getResponse')) return { state: 'unknown' }
    return typeof progress === 'number'
      ? { state: 'going', progress: progress / 100 }
      : { state: 'going' }
  }
}

function hasFiles(outputs: unknown) {
  const { files } = (outputs ?? {}) as { files?: unknown }
  return Array.isArray(files) && files.length > 0
}

function failureIn({ message, code }: RunwareAnswer) {
  const reason = typeof message === 'string' ? message : 'The job failed without a reason'
  return new RunwareError(`Runware returned 400: ${reason}`, {
    status: 400,
    said: reason,
    code: typeof code === 'string' ? code : undefined,
  })
}
