import { badInput, line } from '#packages/contracts'
import { client } from '../client/index.ts'
import type { SentryIssue } from '../client/types.ts'
import { issuePath } from './read-issue.ts'
import { rowOf } from './row.ts'

/** Assigns an issue to "user:<id>" or "team:<id>", or to nobody. */
export async function assignIssue({
  issue,
  to,
  org,
}: {
  issue: string
  to: string
  org?: string | undefined
}) {
  const assignee = to.trim()
  if (assignee && !/^(?:user|team):\w+$/.test(assignee)) {
    throw badInput(
      `“${line(assignee, 60)}” isn’t someone Sentry can assign. Give user:<id> or team:<id>, or nothing to unassign it.`,
    )
  }
  const found = await client.issue(issue, org)
  const [changed, web] = await Promise.all([
    client.put<SentryIssue>(issuePath(found), { assignedTo: assignee }, 'this issue'),
    client.web(),
  ])
  const { id, short, link } = rowOf(changed, web, found.org)
  const now = changed.assignedTo
  return {
    summary: now?.name
      ? `Assigned ${short} to ${now.name} in Sentry`
      : `${short} is assigned to nobody in Sentry`,
    data: { id, short, assigned: now?.id ? `${now.type ?? 'user'}:${now.id}` : null, link },
  }
}
