import type { GivenView } from '#packages/agent'
import type { SessionEntry } from '#packages/sessions'
import { notBuilt } from '../../not-built.ts'
import type { TraceHead, TraceLine } from '../../types/trace.ts'

/** What the model was given, round by round; `entries` are the turn’s. */
export function givenOfTrace(
  trace: readonly TraceLine[],
  entries: readonly SessionEntry[],
  head?: TraceHead,
): GivenView | undefined {
  return notBuilt('what a model was given', trace, entries, head)
}
