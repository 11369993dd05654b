import { messageOf, type Problem, present } from '#packages/contracts'
import { listOf } from '../reading/link.ts'
import { problemOf } from '../reading/problems.ts'
import { downloads } from '../state/downloads.ts'
import type { FollowEntry, FollowRecord } from '../types/follow.ts'
import { archive, archived } from './archive.ts'
import { listPage } from './list-page.ts'
import { Refused } from './refused.ts'
import { saveEntry } from './save-entry.ts'
import { lookWords } from './words.ts'

/** One look at a follow’s page: saves what is new on it, and ends the run that waits for it. */
export async function lookAt(id: string, run?: string): Promise<void> {
  const { e, follows, closed } = downloads()
  const follow = follows.get(id)
  const end = (error?: Problem) => {
    const current = run === undefined ? undefined : e.runs.get(run)
    if (current && !e.runs.isEnded(current)) {
      e.runs.end(current.id, error ? 'failed' : 'worked', present({ error }))
    }
    e.events.emit({ kind: 'signals' })
  }
  if (!follow) return end({ line: 'You don’t follow that any more.' })

  const { siteName } = follow
  const step = run && e.runs.step(run, `Looking for new ones on ${siteName}`).id
  const entries = await newOn(follow).catch((error: unknown) => problemIn(error, siteName))
  if (closed.aborted) return
  if (!Array.isArray(entries)) {
    const { line, detail } = entries
    note(id, { found: 0, kept: 0, problem: entries })
    if (step) e.runs.updateStep(step, present({ state: 'failed' as const, text: line, detail }))
    return end(entries)
  }
  const count = entries.length
  const text = count > 0 ? `Found ${count} new on ${siteName}` : `Nothing new on ${siteName}`
  if (step) e.runs.updateStep(step, { state: 'done', text })

  const { kept: saved, failed, problem } = await saveAll(follow, entries, run)
  if (closed.aborted) return
  note(id, present({ found: count, kept: saved, failed: failed || undefined, problem }))
  const { title } = follows.get(id) ?? follow
  const line = lineFor(title, count, saved)
  const isFailed = failed > 0 && saved === 0
  if (run) {
    const more = failed > 0 ? `; ${failed} couldn’t be saved: ${problem?.line}` : ''
    e.runs.step(run, line + more, { state: isFailed ? 'failed' : 'done' })
    e.runs.update(run, { what: line })
  }
  end(isFailed ? (problem ?? { line: 'Nothing could be saved' }) : undefined)
}

/** What the page lists that isn’t in the archive. */
async function newOn(follow: FollowRecord): Promise<FollowEntry[]> {
  const { items } = await listPage(listOf(follow.source), follow.siteName, follow)
  const old = archived(follow) ?? archiveAnew(follow, items)
  return items.filter(({ key }) => {
    const isNew = !old.has(key)
    old.add(key)
    return isNew
  })
}

/**
 * The person removed the archive, or its folder: all that was ever passed over would be saved. Only what
 * is surely new counts as new.
 */
function archiveAnew(follow: FollowRecord, items: FollowEntry[]): Set<string> {
  const { made, checked } = follow
  const since = checked?.at ?? made
  const old = items.filter(({ posted }) => posted === undefined || posted <= since)
  const keys = old.map(({ key }) => key)
  archive(follow, keys)
  return new Set(keys)
}

function problemIn(error: unknown, siteName: string): Problem {
  if (error instanceof Refused) return present({ ...error.say, detail: error.detail })
  const detail = messageOf(error)
  return { ...lookWords(detail, siteName), detail }
}

/** Saves one after the other, the last of the list first: most pages list the newest first. */
async function saveAll({ id, as }: FollowRecord, entries: FollowEntry[], run?: string) {
  const { e, follows, closed } = downloads()
  const ends = { kept: 0, failed: 0, problem: undefined as Problem | undefined }
  for (const entry of entries.toReversed()) {
    // A call under a stopped run would be carried out all the same.
    if (closed.aborted || (run && e.runs.isStopped(run))) break
    const follow = follows.get(id)
    if (!follow) break
    const answer = await saveEntry(follow, entry, as, run)
    if (closed.aborted) break
    if (answer === 'gone') continue
    if (typeof answer === 'object') {
      // An engine that ends before the look does would else pass it over behind what was saved after it.
      if (ends.failed === 0) note(id, { found: entries.length, kept: 0, problem: answer.problem })
      ends.failed++
      ends.problem ??= answer.problem
      // It would be refused at every look.
      if (problemOf(answer.message) !== 'private') continue
    }
    if (answer === 'saved') ends.kept++
    const current = follows.get(id)
    if (current) archive(current, [entry.key])
  }
  return ends
}

/** Notes on a follow how a look went, and what the person hasn’t seen yet. */
function note(id: string, look: Omit<NonNullable<FollowRecord['checked']>, 'at'>) {
  const { e, follows } = downloads()
  const follow = follows.get(id)
  if (!follow) return
  const at = e.store.now()
  const news = look.kept > 0 ? { count: (follow.news?.count ?? 0) + look.kept, at } : follow.news
  follows.put(present({ ...follow, checked: { at, ...look }, news }))
}

function lineFor(title: string, count: number, saved: number) {
  if (saved > 0) return `${saved} new from ${title}`
  return `Nothing ${count > 0 ? 'saved' : 'new'} from ${title}`
}
