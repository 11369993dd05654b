import { isRecord } from '#packages/contracts'
import { refusesKey } from '../providers/runware-api.ts'

const MOST_WAIT_MS = 60 * 60_000

/** What the fetch says when nobody could be reached, or the answer broke off. */
const NO_CONNECTION =
  /^(?:ECONN|EHOST|ENET|ENOTFOUND|EAI_AGAIN|EPIPE|ETIMEDOUT|UND_ERR_)|^(?:fetch failed|terminated)$/

/** The key lies behind a locked keychain, so nobody was asked. */
const NO_KEY = 'no_key'

/** A service’s words for a job that it doesn’t have. */
const NO_SUCH_JOB = /not.?found|unknown(?! error)|no such|expired|doesn['’]t exist|does not exist/i

/**
 * What a failed request means for whoever may ask again: the service refused, it was busy or failed
 * itself, or there was no answer at all.
 */
export function failureSort(error: unknown): 'refused' | 'missed' | 'offline' {
  if (unanswered(error)) return 'offline'
  const { status = 500 } = facts(error)
  // An answer with a good status that nobody could read refuses nothing.
  const refused = status >= 400 && status < 500 && ![404, 408, 429].includes(status)
  return refused ? 'refused' : 'missed'
}

/** The key was refused, or has nothing left: that tells nothing of the job that was asked about. */
export function refusesAccount(error: unknown): boolean {
  const { status, code } = facts(error)
  if (status === 402) return true
  return status !== undefined && refusesKey({ status, code: String(code) })
}

/** The service refused because it knows nothing of the job that was asked about. */
export function saysNoSuchJob(error: unknown): boolean {
  const { status = 500, code, words } = facts(error)
  // A model’s maker may miss something too, such as a picture whose link expired: then the job failed.
  if (code === 'providerError') return false
  return status >= 400 && status < 500 && NO_SUCH_JOB.test(`${code ?? ''} ${words}`)
}

/** This computer’s own failure: no service can mend it. */
export function isDiskFull(error: unknown): boolean {
  return isRecord(error) && (error.code === 'ENOSPC' || error.code === 'EDQUOT')
}

/** How long the service asked to be left alone. */
export function retryAfterMs(error: unknown): number {
  return Math.min((facts(error).retryAfter ?? 0) * 1000, MOST_WAIT_MS)
}

/** The failure’s own record tells more than the status that the engine reports it with. */
function facts(error: unknown) {
  const own = isRecord(error) ? error : {}
  const record = isRecord(own.failure) ? own.failure : {}
  const number = (name: string) =>
    [record[name], own[name]].find((value) => typeof value === 'number')
  return {
    status: number('status'),
    retryAfter: number('retryAfter'),
    code: record.code ?? own.code,
    words: String(own.said ?? record.message ?? own.message ?? ''),
  }
}

function unanswered(error: unknown): boolean {
  if (!(error instanceof Error)) return false
  if (error.name === 'TimeoutError') return true
  const { code } = error as { code?: unknown }
  if (code === NO_KEY) return true
  const signs = [typeof code === 'string' ? code : '', error.message]
  return signs.some((sign) => NO_CONNECTION.test(sign)) || unanswered(error.cause)
}
