import type { FailureRecord } from '#packages/contracts'

/** A job that a service had taken ended badly. */
export class VideoFailed extends Error {
  override name = 'VideoFailed'
  /** US dollars; 0 when the service named none. */
  readonly charged: number
  readonly failure?: FailureRecord

  constructor(message: string, charged: number, failure?: FailureRecord) {
    super(message)
    this.charged = charged
    this.failure = failure
  }
}
