import { notBuilt } from '../state/not-built.ts'
import type { RunReply } from '../types/bench.ts'
import type { CountedRun } from '../types/runs.ts'

/**
 * Answers one `call` of a run’s program: a page, the models, what they cost, their answers. A failure
 * is answered too; it never throws. The signal is the run’s stop.
 */
export async function serveCall(
  counted: CountedRun,
  message: Record<string, unknown>,
  reply: (answer: RunReply) => void,
  signal?: AbortSignal,
): Promise<void> {
  return notBuilt('serveCall', counted, message, reply, signal)
}
