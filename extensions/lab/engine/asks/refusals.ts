import type { FunctionResult } from '#packages/contracts'

/** What a function answers whose call may not go on. */
export function refusalOf(summary: string, line: string): FunctionResult {
  return { state: 'failed', summary, error: { line } }
}

const STOPPED = 'Not run: the turn was stopped.'

/** The question closed with its work, which is no “no” of the person’s. */
export const stoppedRefusal = () => refusalOf(STOPPED, STOPPED)
