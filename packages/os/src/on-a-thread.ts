import { once } from 'node:events'
import { Worker } from 'node:worker_threads'

/**
 * What a module posts to whoever started it, worked out on a thread of its own: for work that would
 * hold up everybody else in the engine. The module finds `workerData` as such. The thread and all
 * that it loaded are gone afterwards.
 *
 * Not for what somebody else wrote: a thread that fills its memory may end the whole engine. That
 * belongs in a `codeChild`.
 */
export async function onAThread<Answer>(
  script: string | URL,
  workerData?: unknown,
): Promise<Answer> {
  const worker = new Worker(script, { workerData })
  try {
    // An error of the thread rejects this as well.
    const [answer] = await once(worker, 'message')
    return answer
  } finally {
    await worker.terminate()
  }
}
