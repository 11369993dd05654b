import { line, present } from '#packages/contracts'
import type { ReaderItem } from '#packages/engine'
import type { SentryIssue } from '../client/types.ts'
import { eventCount, howMany, issueLink } from '../issues/row.ts'
import { peopleOf } from './people.ts'

/** Where an issue was found: its organization, and the address of the Sentry’s pages. */
export interface Found {
  org: string
  web: string
}

/** What stands in the id of an issue’s return, before its time. */
export const BACK = ':back@'

/** An issue as it was first seen. */
export function issueItem(issue: SentryIssue, found: Found): ReaderItem {
  return itemOf(issue, found, { id: `issue:${issue.id}`, at: issue.firstSeen, says: 'New' })
}

/** An issue’s return after it was resolved, at the time that Sentry gave. */
export function regressionItem(issue: SentryIssue, found: Found, at: string): ReaderItem {
  const says = 'Came back after it was resolved'
  return itemOf(issue, found, { id: `issue:${issue.id}${BACK}${at}`, at, says })
}

/** Each item once, the oldest first. */
export function once(items: ReaderItem[]): ReaderItem[] {
  const byId = new Map(items.toReversed().map((item) => [item.id, item]))
  return items.filter((item) => byId.get(item.id) === item).toSorted((a, b) => a.at - b.at)
}

function itemOf(
  issue: SentryIssue,
  { org, web }: Found,
  { id, at, says }: { id: string; at: string | null | undefined; says: string },
): ReaderItem {
  const people = peopleOf(issue)
  const project = issue.project?.slug
  return present({
    id,
    // A story is all that happened to one issue.
    thread: `${org}#${issue.id}`,
    story: 'issue',
    from: people[0] ?? { name: 'Sentry' },
    ...(people.length && { people }),
    text: `${says} in ${project ?? 'a project'}: ${wordsOf(issue)}`,
    at: Date.parse(at ?? ''),
    link: issueLink(issue, web, org),
    kind: 'message',
    place: project ?? org,
    subject: `${issue.shortId ?? ''} ${line(issue.title, 160)}`,
  })
}

function wordsOf(issue: SentryIssue) {
  const { title, culprit, userCount } = issue
  const where = culprit ? ` In ${line(culprit, 120)}.` : ''
  return `${line(title, 200)}.${where} ${howMany(eventCount(issue), userCount ?? 0)} so far.`
}
