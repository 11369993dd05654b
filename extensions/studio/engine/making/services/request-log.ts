import { AsyncLocalStorage } from 'node:async_hooks'
import { appendFileSync, mkdirSync, readdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { perEngine } from '#packages/engine'
import { logRunwareTo } from '#packages/models'
import { Clock } from '#packages/store'
import { studio } from '../../state/studio.ts'
import { scrub } from './log/scrub.ts'

/*
 * A file of JSON lines a day, for whoever wants to know later what was sent and what came back.
 * Nothing here reads it.
 */

const KEEP_DAYS = 30
const DAY_MS = 24 * 60 * 60_000
const NAME = /^studio-requests-(\d{4}-\d\d-\d\d)\.jsonl$/

/** Whose work is being done: it follows everything that the work awaits or starts. */
const requestInHand = new AsyncLocalStorage<string>()

/** The day on which old files were last deleted. */
const pruned = perEngine(() => ({ day: '' }))

/** Writes one line into the day’s log of requests, without keys and media. It never fails. */
export function aiLog(event: string, members: Record<string, unknown>) {
  try {
    const { e, dirs, closed } = studio()
    if (e.store.memory || closed.aborted) return
    const at = Clock.date()
    const day = at.toISOString().slice(0, 10)
    mkdirSync(dirs.logs, { recursive: true })
    prune(dirs.logs, day)
    const run = requestInHand.getStore() ?? null
    const line = { at: at.toISOString(), run, event, ...(scrub(members) as object) }
    appendFileSync(join(dirs.logs, `studio-requests-${day}.jsonl`), `${JSON.stringify(line)}\n`)
  } catch {
    // What is paid must not fail for its line in a log.
  }
}

/** All that the work writes into that log carries the request’s id. */
export async function withRunLog<Answer>(
  request: string,
  work: () => Promise<Answer>,
): Promise<Answer> {
  return requestInHand.run(request, work)
}

/** Has every request to Runware written into it, those of other apps too. */
export function startRequestLog() {
  logRunwareTo(aiLog)
}

function prune(folder: string, today: string) {
  if (pruned().day === today) return
  pruned().day = today
  const first = new Date(Clock.now() - KEEP_DAYS * DAY_MS).toISOString().slice(0, 10)
  for (const name of readdirSync(folder)) {
    const day = NAME.exec(name)?.[1]
    if (day && day < first) rmSync(join(folder, name), { force: true })
  }
}
