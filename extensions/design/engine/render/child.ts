import { type Context, constants, createContext, runInContext } from 'node:vm'
import { answerRequests } from '#packages/sandbox/child.ts'

/*
 * The process in which one design’s screens are drawn. Each bundle is started once, in a context
 * that holds nothing but the language itself, and asked there from then on.
 */

export interface Script {
  text: string
  mostMs: number
}

/** Runs a script in the context of that name and key, which is started first when `start` is given. */
export interface ToContext {
  name: string
  /** What was built; another key’s context of the same name is let go. */
  key: string
  start?: Script[]
  run?: Script
}

/** “lost” is what the engine adds when the whole process ended. */
export type How = 'said' | Failed | `start ${Failed}`
type Failed = 'threw' | 'late' | 'lost'

/**
 * Followed by what the script gave, or by the message of what it threw. Only text leaves a context:
 * reading anything else could run its code.
 */
export type FromContext =
  | `${How}:${string}`
  /** It must be started first. */
  | 'unknown:'

interface Started {
  key: string
  context: Context
}

/** One for each family, some screens that had to be built alone, and those that explain errors. */
const MOST_CONTEXTS = 8

/** Far from what ends the process; the contexts themselves take less. */
const MOST_BYTES = 700_000_000

/** Those used last come last. */
const contexts = new Map<string, Started>()

// What a screen left to promises may fail while another one is drawn.
process.on('unhandledRejection', () => {})

answerRequests((request) => answerRequest(JSON.parse(request) as ToContext))

function answerRequest({ name, key, start, run }: ToContext): FromContext {
  // Screens may keep more each time that they are drawn.
  if (process.memoryUsage.rss() > MOST_BYTES) contexts.clear()
  if (start) {
    contexts.delete(name)
    const started = { key, context: newContext() }
    for (const script of start) {
      const startOutcome = runIn(started, script)
      if (!startOutcome.startsWith('said:')) return `start ${startOutcome}` as FromContext
    }
    keepContext(name, started)
  }
  const started = contexts.get(name)
  if (started?.key !== key) return 'unknown:'
  if (!run) return 'said:'

  const outcome = runIn(started, run)
  // What was cut off in the middle left React as it was then, so it starts anew next time.
  if (outcome.startsWith('late:')) contexts.delete(name)
  else keepContext(name, started)
  return outcome
}

function newContext() {
  return createContext(constants.DONT_CONTEXTIFY, {
    codeGeneration: { strings: false, wasm: false },
    // Its promises are settled within its own time.
    microtaskMode: 'afterEvaluate',
  })
}

function keepContext(name: string, started: Started) {
  contexts.delete(name)
  contexts.set(name, started)
  const [oldest] = contexts.keys()
  if (contexts.size > MOST_CONTEXTS && oldest !== undefined) contexts.delete(oldest)
}

function runIn({ context }: Started, { text, mostMs }: Script) {
  try {
    const value: unknown = runInContext(text, context, { timeout: mostMs })
    return `said:${typeof value === 'string' ? value : ''}` as const
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException
    return `${code === 'ERR_SCRIPT_EXECUTION_TIMEOUT' ? 'late' : 'threw'}:${message}` as const
  }
}
