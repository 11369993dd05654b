import { count, line, present, whenOf } from '#packages/contracts'
import type { SentryIssue } from '../client/types.ts'

/** An issue as functions answer it and spaces read it. */
export interface IssueRow {
  id: string
  /** As WEB-1A3. */
  short: string
  title: string
  /** Where it broke. */
  culprit?: string
  level?: string
  /** How many events. */
  count: number
  /** How many people met it. */
  users: number
  /** Local times in words. */
  firstSeen: string
  lastSeen: string
  /** organization/project */
  project?: string
  /** It came back after it was resolved. */
  regressed?: true
  link: string
}

/** `web` is the address of the Sentry’s pages. */
export function rowOf(issue: SentryIssue, web: string, org: string): IssueRow {
  return present({
    id: issue.id,
    short: issue.shortId ?? '',
    title: line(issue.title, 160),
    culprit: line(issue.culprit, 120) || undefined,
    level: issue.level ?? undefined,
    count: eventCount(issue),
    users: issue.userCount ?? 0,
    firstSeen: whenOf(issue.firstSeen),
    lastSeen: whenOf(issue.lastSeen),
    project: issue.project ? `${org}/${issue.project.slug}` : undefined,
    regressed: issue.substatus === 'regressed' || undefined,
    link: issueLink(issue, web, org),
  })
}

/** Always ends in a slash, so that an event’s page can follow. */
export function issueLink(
  { id, permalink }: Pick<SentryIssue, 'id' | 'permalink'>,
  web: string,
  org: string,
): string {
  if (permalink) return permalink.endsWith('/') ? permalink : `${permalink}/`
  return `${web}/organizations/${org}/issues/${id}/`
}

export function eventCount({ count }: Pick<SentryIssue, 'count'>): number {
  return Number(count) || 0
}

/** The Inbox reads these words back out of what it kept. */
export function howMany(events: number, people: number): string {
  return `${count(events, 'event')}, ${count(people, 'person', 'people')}`
}
