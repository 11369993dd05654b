import { constants, createContext, runInContext } from 'node:vm'
import { answerRequests } from '#packages/sandbox/child.ts'

/*
 * The process of one run’s compute and match steps. Every script gets a fresh context with nothing
 * of this process in it, so that no step leaves anything to the next.
 */

/** What a script gives. Only text leaves a context: reading anything else could run its code. */
export type Evaluated =
  /** With the value as JSON. */
  | `plain:${string}`
  | 'not plain'
  /** With the message. */
  | `threw:${string}`
  | 'late'

const MOST_MS = 1000

answerRequests(evaluate)

// What a script left to promises may fail while another one runs.
process.on('unhandledRejection', () => {})

function evaluate(script: string): Evaluated {
  const context = createContext(constants.DONT_CONTEXTIFY, {
    codeGeneration: { strings: false, wasm: false },
    // Its promises are settled within its own time.
    microtaskMode: 'afterEvaluate',
  })
  try {
    const answer: unknown = runInContext(script, context, { timeout: MOST_MS })
    return typeof answer === 'string' ? (answer as Evaluated) : 'not plain'
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException
    return code === 'ERR_SCRIPT_EXECUTION_TIMEOUT' ? 'late' : `threw:${message}`
  }
}
