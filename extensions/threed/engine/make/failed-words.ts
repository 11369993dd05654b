import { expectedFailure, type FailureRecord } from '#packages/contracts'
import { explain, saidExactly, whyLine } from '#packages/contracts/explain.ts'
import { wordsOf } from '../makers/failures.ts'

/** Why a make failed and what to do about it, in words for the person. */
export function failedWords(error: unknown, model?: string): string {
  const { failure } = Object(error) as { failure?: FailureRecord }
  if (!failure) return expectedFailure(error)?.line ?? wordsOf(error)
  const why = explain(failure, { model, via: 'runware' })
  // What a make cost is told by itself.
  const line = whyLine({ ...why, said: saidExactly(failure) ? null : why.said, cost: '' })
  return `${line} ${why.fix}`
}
