import { once } from 'node:events'
import { Worker } from 'node:worker_threads'

/** For work on what somebody else wrote. */
export interface ThreadLimits<Answer> {
  mostMs: number
  /** What its objects may come to; buffers don’t count. */
  mostMegabytes: number
  /** The answer when it needs more. */
  instead: Answer
}

/**
 * What a module posts to whoever started it, worked out on a thread of its own: for work that would
 * hold up everybody else in the engine. The module finds `workerData` as such. The thread and all
 * that it loaded are gone afterwards.
 */
export async function onAThread<Answer>(
  script: string | URL,
  workerData?: unknown,
  limits?: ThreadLimits<Answer>,
): Promise<Answer> {
  const resourceLimits = limits ? { maxOldGenerationSizeMb: limits.mostMegabytes } : {}
  const worker = new Worker(script, { workerData, resourceLimits })
  const late = new AbortController()
  const timer = limits && setTimeout(() => late.abort(), limits.mostMs)
  try {
    // An error of the thread rejects this as well.
    const [answer] = await once(worker, 'message', { signal: late.signal })
    return answer
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException
    const full = code === 'ERR_WORKER_OUT_OF_MEMORY'
    if (limits && (full || late.signal.aborted)) return limits.instead
    throw error
  } finally {
    clearTimeout(timer)
    await worker.terminate()
  }
}
