import type { FunctionContext, FunctionResult } from '#packages/contracts'

/** The card of a make that the person said not now to, or stopped before. */
export function notMade({ run }: FunctionContext): FunctionResult {
  const summary = run.stopped()
    ? 'Not made: it was stopped before it began.'
    : 'Not made: you said not now.'
  return { state: 'failed', summary, error: { line: `${summary} Nothing was charged.` } }
}
