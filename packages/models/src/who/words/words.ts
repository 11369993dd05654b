import type { WhoWords, WhoWordsDeps } from '../types.ts'
import { finding, KINDS } from './found.ts'
import { effortFor, tierWords, workerLines } from './lines.ts'
import { spendRefusal } from './spend-refusal.ts'

/** The words about models and workers, made anew at each call from what can run at that moment. */
export function whoWords(deps: WhoWordsDeps): WhoWords {
  return {
    kinds: KINDS,
    ...finding(deps),
    ...workerLines(deps),
    refusal: spendRefusal(deps),
    tierWords,
    effortFor,
  }
}
