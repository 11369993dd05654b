import type { KeptItem } from '#packages/engine'
import { client } from '../client/index.ts'
import type { SentryEvent, SentryIssue } from '../client/types.ts'
import { type Members, membersOf } from '../issues/members.ts'
import { issuePath, latestEvent } from '../issues/read-issue.ts'

/** What the Inbox reads of an issue when it is opened. */
export interface IssueRead extends Members {
  org: string
  issue: SentryIssue
  /** The latest one. */
  event: SentryEvent | null
}

export async function issueDetail({ thread }: Pick<KeptItem, 'thread'>): Promise<IssueRead | null> {
  const [, org, id] = /^([\w.-]+)#(\d+)$/.exec(thread) ?? []
  if (!org || !id) return null
  const path = issuePath({ org, id })
  const [issue, event, members] = await Promise.all([
    client.get<SentryIssue>(path, 'this issue'),
    latestEvent(path),
    membersOf(org),
  ])
  return { org, issue, event: event ?? null, ...members }
}
