import type { CountedRun } from '../types/runs.ts'

/*
 * What a run reached and asked, counted into its record. Nothing is counted once it has ended.
 */

/** Of sites in a record: a program may make up names without end, and each would get its line. */
const MOST_NAMES = 1000

type Page = { site: string; bytes: number; how: 'pages' | 'cached' | 'refused' }

export function countWeb(run: CountedRun, { site, bytes, how }: Page) {
  if (run.finished()) return
  const record = run.record()
  record.web ??= { pages: 0, cached: 0, bytes: 0, sites: [], refused: 0 }
  record.web[how]++
  record.web.bytes += bytes
  addOnce(record.web.sites, site)
}

export function countReach(run: CountedRun, site: string, bytes: number) {
  if (run.finished()) return
  const reached = reachedOf(run)
  reached.bytes += bytes
  addOnce(reached.sites, site)
}

/** Whether it is the first refusal of the site, which the run is told. */
export function countRefused(run: CountedRun, site: string): boolean {
  return !run.finished() && addOnce(reachedOf(run).refused, site)
}

/** `dollars` is what these calls cost. */
export function countCalls(run: CountedRun, model: string, dollars: number, calls = 1) {
  if (run.finished()) return
  const record = run.record()
  record.calls ??= { n: 0, models: [] }
  record.calls.n += calls
  addOnce(record.calls.models, model)
  record.dollars = Math.round((record.dollars + dollars) * 1e8) / 1e8
}

function reachedOf(run: CountedRun) {
  const record = run.record()
  record.reached ??= { sites: [], bytes: 0, refused: [] }
  return record.reached
}

function addOnce(list: string[], word: string): boolean {
  if (list.length >= MOST_NAMES || list.includes(word)) return false
  list.push(word)
  return true
}
