import type { Readable } from 'node:stream'
import { setTimeout as wait } from 'node:timers/promises'

/** Of one line. */
const LETTERS = 300
const LINES_A_MINUTE = 300
const MINUTE = 60_000
/** Between two pieces of what a child prints: one that prints without end waits, not the engine. */
const PAUSE_MS = 20
/** What is kept of its errors. */
const LAST = 20

/** Logs what a child prints: so many lines a minute, then how many more there were. */
export async function logOutput(output: Readable | null, log: (line: string) => void) {
  let logged = 0
  let more = 0
  let minute: NodeJS.Timeout | undefined
  const endMinute = () => {
    clearTimeout(minute)
    minute = undefined
    if (more) log(`${more} more lines in a minute`)
    logged = 0
    more = 0
  }

  for await (const lines of linesOf(output)) {
    minute ??= setTimeout(endMinute, MINUTE).unref()
    const fit = lines.slice(0, LINES_A_MINUTE - logged)
    for (const line of fit) log(line.slice(0, LETTERS))
    logged += fit.length
    more += lines.length - fit.length
  }
  endMinute()
}

/** Keeps the last lines of what a child prints in `said`. */
export async function keepLast(output: Readable | null, said: string[]) {
  for await (const lines of linesOf(output)) {
    said.push(...lines.slice(-LAST).map((line) => line.trim().slice(0, LETTERS)))
    said.splice(0, said.length - LAST)
  }
}

async function* linesOf(output: Readable | null) {
  try {
    for await (const piece of output?.setEncoding('utf8') ?? []) {
      yield (piece as string).split('\n').filter((line) => line.trim())
      await wait(PAUSE_MS, undefined, { ref: false })
    }
  } catch {
    // It broke off, which the child’s end tells as well.
  }
}
