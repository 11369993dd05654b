import type { FailureRecord } from '#packages/contracts'
import type { ThreedMaker } from '../types/makers.ts'

/** The account lacks the maker’s model. Nothing was charged. */
export class NotServed extends Error {
  override name = 'NotServed'
  readonly maker: ThreedMaker
  /** Runware’s words. */
  readonly reason: string

  constructor(maker: ThreedMaker, reason: string) {
    super(`${maker.name} isn’t on your Runware account`)
    this.maker = maker
    this.reason = reason
  }
}

interface LossFacts {
  cause?: unknown
  failure?: FailureRecord
  cost?: number
}

/** Runware took the task, but its result can’t be had: the estimate may have been charged. */
export class ModelLost extends Error {
  override name = 'ModelLost'
  /** What explains it to the person. */
  readonly failure?: FailureRecord
  /** The US dollars that Runware told for it. */
  readonly cost?: number

  constructor(message: string, { cause, failure, cost }: LossFacts = {}) {
    super(message, { cause })
    this.cost = cost
    this.failure = failure ?? (cause as { failure?: FailureRecord } | undefined)?.failure
  }
}
