import { inTurn } from '#packages/contracts'
import { type CodeProcess, startCode } from './start-code.ts'
import type { CodeAnswer, CodeChildOptions } from './types.ts'

export interface CodeChild {
  /**
   * Hands the script one text, after the requests before it have theirs answered. The time counts
   * from when the script gets it; then the child is killed. Throws when no child can be started,
   * and what the script itself throws.
   */
  ask(request: string, limitMs: number): Promise<CodeAnswer>
  /** Ends the child for good; whoever waits hears "stopped". */
  stop(): void
}

/**
 * The one way to run code that models write: in a child process which reads the app’s own code and
 * nothing of the person’s, writes nothing and reaches no network, nor does anything that it starts.
 * Its script is ours: it hands `answerRequests` of `#packages/sandbox/child.ts` what answers a
 * request, and runs the foreign code in contexts of their own.
 *
 * The child starts at once. After one that was killed or died, the next request gets a new one,
 * which knows nothing of what the last one was told.
 */
export function codeChild(options: CodeChildOptions): CodeChild {
  const end = new AbortController()
  let child: CodeProcess | undefined

  async function running() {
    if (!child || child.ended()) child = await startCode(options, end.signal)
    return child
  }
  async function askNow(request: string, limitMs: number): Promise<CodeAnswer> {
    if (end.signal.aborted) return { lost: 'stopped' }
    return (await running()).ask(request, limitMs)
  }

  // A start that fails is tried again by the first request, which then tells why.
  const next = inTurn()
  next(running).catch(() => {})
  return {
    ask: (request, limitMs) => next(() => askNow(request, limitMs)),
    stop: () => end.abort(),
  }
}
