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
const LAST_LETTERS = 16_000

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

  for await (const piece of piecesOf(output)) {
    const lines = linesOf(piece)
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
  for await (const piece of piecesOf(output)) {
    const lines = linesOf(piece.slice(-LAST_LETTERS)).slice(-LAST)
    said.push(...lines.map((line) => line.trim().slice(0, LETTERS)))
    said.splice(0, said.length - LAST)
  }
}

function linesOf(piece: string) {
  return piece.split('\n').filter((line) => line.trim())
}

async function* piecesOf(output: Readable | null): AsyncGenerator<string> {
  try {
    for await (const piece of output?.setEncoding('utf8') ?? []) {
      yield piece
      await wait(PAUSE_MS, undefined, { ref: false })
    }
  } catch {
    // It broke off, which the child’s end tells as well.
  }
}
