import { TessaryError } from '#packages/contracts'
import type { KeptItem } from '#packages/engine'
import { client } from '../client/index.ts'
import type { SentryEvent, SentryIssue, SentryMember } from '../client/types.ts'
import { issuePath, latestEvent } from '../issues/read-issue.ts'

/** What the Inbox reads of an issue when it is opened. */
export interface IssueRead {
  org: string
  issue: SentryIssue
  /** The latest one. */
  event: SentryEvent | null
  /** The organization’s. */
  members: SentryMember[] | null
  /** The token may not read the members. */
  refused?: true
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

/** An issue is shown without them too. */
async function membersOf(org: string): Promise<Pick<IssueRead, 'members' | 'refused'>> {
  try {
    const path = `organizations/${org}/members/`
    const members = await client.get<unknown>(path, 'your organization’s members')
    return { members: Array.isArray(members) ? (members as SentryMember[]) : null }
  } catch (error) {
    const isRefused = error instanceof TessaryError && error.status === 403
    return { members: null, ...(isRefused && { refused: true }) }
  }
}
