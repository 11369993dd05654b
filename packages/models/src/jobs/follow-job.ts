import { Clock } from '#packages/store'
import { failureSort, refusesAccount, saysNoSuchJob } from './failure-sort.ts'
import { type Patience, patiently, pause } from './patiently.ts'

const LONGEST_MS = 30 * 60_000
const ANSWER_MS = 20_000
const MOST_UNKNOWN = 12
/** What one look counts at most: the computer may have slept, or its clock been put right. */
const LONGEST_LOOK_MS = 60_000
/** The guess nears its end by two thirds in this time. */
const USUAL_MS = 90_000
const MOST_PROGRESS = 0.97

/** What a service said of a job. */
export type JobAnswer<Result> =
  | { state: 'done'; result: Result }
  /** `progress` from 0 to 1, when the service tells it. */
  | { state: 'going'; progress?: number }
  | { state: 'failed'; error: Error }
  /** It answered without a word about this job. */
  | { state: 'unknown' }

/** How a job ended for whoever followed it, and what that means for the money. */
export type JobEnd<Result> =
  | { state: 'done'; result: Result }
  /** It was taken and failed: charged is what the job says, else nothing. */
  | { state: 'failed'; error: Error }
  /** Still going when the time was over: the estimate may have been charged. */
  | { state: 'late' }
  /** Its result can’t be had: the estimate may have been charged. */
  | { state: 'lost'; error: Error }
  /** The service never had it: nothing was charged. Only for a job that was `unsure`. */
  | { state: 'never'; error?: Error }

export interface JobToFollow<Result> extends Patience {
  /** Asks the service once; `signal` also ends a request without an answer after 20 seconds. */
  ask(signal: AbortSignal): Promise<JobAnswer<Result>>
  /** Ask now, not one interval from now. */
  atOnce?: boolean
  /** The answer to the request that began it was lost, so perhaps there is no such job. */
  unsure?: boolean
  /** In place of 30 minutes, from now; the time asleep doesn’t count. */
  longestMs?: number
  /**
   * From 0 to 0.97: what the service tells, else a guess from the time. Told only of a job that the
   * service has.
   */
  progress?(part: number): void
}

/**
 * Waits for a job that a service has under way. Only answers end it: what is paid isn’t thrown away
 * for a busy minute or a closed laptop. Throws nothing but the signal’s reason.
 */
export async function followJob<Result>(job: JobToFollow<Result>): Promise<JobEnd<Result>> {
  const { ask, signal, everyMs, longestMs = LONGEST_MS } = job
  let lookedAt = Clock.now()
  let spentMs = 0
  let { unsure = false } = job
  let unknown = 0
  const attempt = () => ask(AbortSignal.any([signal, AbortSignal.timeout(ANSWER_MS)]))

  if (!job.atOnce) await pause(everyMs(), signal)
  while (true) {
    const answer = await patiently(attempt, job).catch((error) => {
      signal.throwIfAborted()
      return endAfter(error, unsure)
    })
    if (answer.state !== 'going' && answer.state !== 'unknown') return answer

    unknown = answer.state === 'unknown' ? unknown + 1 : 0
    unsure &&= unknown > 0
    if (unsure && unknown >= MOST_UNKNOWN) return { state: 'never' }
    const now = Clock.now()
    spentMs += Math.min(Math.max(0, now - lookedAt), LONGEST_LOOK_MS)
    lookedAt = now
    if (spentMs > longestMs) return { state: 'late' }
    if (!unsure) job.progress?.(progressOf(answer, spentMs))
    await pause(everyMs(), signal)
  }
}

function endAfter(thrown: unknown, unsure: boolean): JobEnd<never> {
  const error = thrown instanceof Error ? thrown : new Error(String(thrown))
  if (saysNoSuchJob(error)) return { state: unsure ? 'never' : 'lost', error }
  const refused = failureSort(error) === 'refused' && !refusesAccount(error)
  return { state: refused ? 'failed' : 'lost', error }
}

function progressOf(answer: JobAnswer<unknown>, spentMs: number) {
  const ownProgress = answer.state === 'going' ? answer.progress : undefined
  return ownProgress === undefined
    ? 0.95 * (1 - Math.exp(-spentMs / USUAL_MS))
    : Math.min(ownProgress, MOST_PROGRESS)
}
