import type { FailureRecord } from '#packages/contracts'
import { parseFailure } from '#packages/contracts/explain.ts'

type Code = 'upstream' | 'no_key' | 'spend_blocked' | 'bad_response'

interface Details {
  /** The HTTP status that it is reported with; 502 when absent. */
  status?: number
  /** "upstream" when absent: the service’s own failure. */
  code?: Code
  failure?: FailureRecord
}

/** A failed request to OpenRouter or ElevenLabs. */
export class AiError extends Error {
  override name = 'AiError'
  readonly status: number
  readonly code: Code
  readonly failure: FailureRecord

  constructor(message: string, { status = 502, code = 'upstream', failure }: Details = {}) {
    super(message)
    this.status = status
    this.code = code
    const parsed = failure ?? parseFailure(message, 'openrouter')
    this.failure = failure || code === 'upstream' ? parsed : { ...parsed, code }
  }
}

export function notConnected(code: 'no_key' | 'spend_blocked'): AiError {
  return new AiError('OpenRouter isn’t connected: connect it in Settings › Accounts', {
    status: code === 'no_key' ? 503 : 403,
    code,
  })
}
