import { notBuilt } from '../not-built.ts'
import type { CallSeam, Difference } from '../types/index.ts'

export interface Miss {
  seam: CallSeam
  request: unknown
  /** The recorded request that is most alike. */
  nearest?: unknown
  diff: Difference[]
  /** What was asked, in place of the request in words. */
  detail?: string
}

/** Something was asked that the recording doesn’t hold. */
export class RecordingMiss extends Error {
  override name = 'RecordingMiss'
  readonly seam: CallSeam
  readonly request: unknown
  readonly nearest: unknown
  readonly diff: Difference[]

  constructor(miss: Miss) {
    super(missWords(miss))
    this.seam = miss.seam
    this.request = miss.request
    this.nearest = miss.nearest
    this.diff = miss.diff
  }
}

function missWords(miss: Miss): string {
  return notBuilt('missWords', miss)
}
