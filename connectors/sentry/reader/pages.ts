import { isRecord, present } from '#packages/contracts'
import { type ReaderItem, type ReaderPage, readSince } from '#packages/engine'
import { client } from '../client/index.ts'
import { newIssues, regressions, type Watch } from './issues.ts'
import { once } from './items.ts'
import { watchedProjects } from './watched.ts'

/** Milliseconds between two pages. */
export const SENTRY_PACE = 1_000

/** By organization: the cursor of its next page, 0 when it has no more. */
type PageMark = Map<string, string | 0>

/**
 * An issue is as old as its first crash, and a phone that was offline tells of it late: the Inbox
 * skips those that it has.
 */
const LATE_MS = 86_400_000

/** All issues that are new or came back since, and those of the day before. */
export async function itemsSince(since: number): Promise<ReaderItem[]> {
  const found: ReaderItem[] = []
  for (const watch of await watches(since)) {
    const fresh = await readSince(
      since - LATE_MS,
      async (cursor) => {
        const withLate = { ...watch, since: since - LATE_MS }
        const { items, next } = await newIssues(withLate, { cursor: cursor ?? undefined })
        return { items, next: next ?? null }
      },
      { sleep: client.sleep, pace: SENTRY_PACE },
    )
    // These know more of an issue than the search does.
    found.push(...(await regressions(watch)), ...fresh)
  }
  return once(found)
}

/** One page of each organization’s new issues; the newest has those that came back too. */
export async function pageBack(since: number, from: string | null): Promise<ReaderPage> {
  const mark = markOf(from)
  const next: PageMark = new Map()
  const fresh: ReaderItem[] = []
  const returned: ReaderItem[] = []
  let total: number | undefined = 0
  for (const watch of await watches(since)) {
    const cursor = mark.get(watch.org)
    if (cursor === 0) {
      next.set(watch.org, 0)
      continue
    }
    const page = await newIssues(watch, { cursor })
    fresh.push(...page.items)
    next.set(watch.org, page.next ?? 0)
    total = total === undefined || page.hits === undefined ? undefined : total + page.hits
    if (from === null) returned.push(...(await regressions(watch)))
  }

  const isMore = [...next.values()].some(Boolean)
  return present({
    items: once([...fresh, ...returned]),
    next: isMore ? JSON.stringify(Object.fromEntries(next)) : null,
    // Reading back ends at `since`, and an issue that came back may have begun long before it.
    oldest: Math.min(client.now(), ...fresh.map(({ at }) => at)),
    total: from === null ? total : undefined,
  })
}

/** How many issues Sentry counts as new since; null when it doesn’t say. */
export async function countSince(since: number): Promise<number | null> {
  let count = 0
  for (const watch of await watches(since)) {
    const { hits } = await newIssues(watch, { limit: 1 })
    if (hits === undefined) return null
    count += hits
  }
  return count
}

async function watches(since: number): Promise<Watch[]> {
  const web = await client.web()
  return [...(await watchedProjects())].map(([org, projects]) => ({
    org,
    projects: projects.map(({ id }) => id),
    web,
    since,
  }))
}

/** A mark that can’t be read begins with the newest page again. */
function markOf(from: string | null): PageMark {
  try {
    const mark: unknown = JSON.parse(from ?? '{}')
    return new Map(isRecord(mark) ? (Object.entries(mark) as [string, string | 0][]) : [])
  } catch {
    return new Map()
  }
}
