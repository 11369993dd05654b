import { type FailureRecord, present } from '#packages/contracts'
import { parseFailure } from '#packages/contracts/explain.ts'
import type { RunwareError } from './runware-api.ts'

const HEAD = /^Runware (?:returned \d{3}|didn['’]t accept this key):?\s*/

/** What a refusal of Runware tells, for `explain` and to be kept with the request. */
export function runwareFailure(
  error: RunwareError,
  stage: NonNullable<FailureRecord['stage']>,
): FailureRecord {
  const words = error.said ?? error.message.replace(HEAD, '')
  const parsed = parseFailure(words, 'runware')
  return present({
    ...parsed,
    via: 'runware',
    stage,
    status: error.status,
    message: parsed.message || words,
    // The maker’s own code says more than Runware’s.
    code: parsed.code ?? error.code,
    parameter: error.parameter ?? parsed.parameter,
    retryAfter: error.retryAfter ?? parsed.retryAfter,
  })
}
