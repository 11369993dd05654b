import type { Stats } from 'node:fs'
import { basename } from 'node:path'
import { perEngine } from '#packages/engine'
import { ownRun } from '../own-run.ts'

/** Disks tell times less exactly than clocks. */
const SLACK_MS = 100
/** How long what a line wrote may take to be looked at. */
const LATE_MS = 60_000

/** A line that an automation typed. What it writes is named there and nowhere else. */
interface TypedLine {
  text: string
  from: number
  until: number
}

const typedLines = perEngine(() => new Set<TypedLine>())

/** Types by `work` what the run typed, and remembers it when that is an automation’s. */
export async function typing<Answer>(
  run: string,
  text: string,
  work: () => Promise<Answer>,
): Promise<Answer> {
  if (!ownRun(run)) return work()
  const lines = typedLines()
  const now = Date.now()
  for (const old of lines) if (old.until < now - LATE_MS) lines.delete(old)
  const typed: TypedLine = { text, from: now, until: Infinity }
  lines.add(typed)
  try {
    return await work()
  } finally {
    typed.until = Date.now()
  }
}

/** Whether a file changed while a line went that names it, as `COPY t TO 'sums.csv'`. */
export function isTypedFile(path: string, { ctimeMs }: Pick<Stats, 'ctimeMs'>): boolean {
  const name = basename(path)
  return [...typedLines()].some(
    ({ text, from, until }) =>
      ctimeMs >= from - SLACK_MS && ctimeMs <= until + SLACK_MS && namesFile(text, name),
  )
}

/** "a.csv" isn’t named by "data.csv". */
function namesFile(text: string, name: string): boolean {
  for (let at = text.indexOf(name); at >= 0; at = text.indexOf(name, at + 1)) {
    const around = `${text[at - 1] ?? ' '}${text[at + name.length] ?? ' '}`
    if (!/[\p{L}\p{N}_.-]/u.test(around)) return true
  }
  return false
}
