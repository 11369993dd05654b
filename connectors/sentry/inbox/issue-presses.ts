import type { InboxView } from '#packages/engine'
import type { IssueRead } from '../reader/detail.ts'

/** What the person can do with an issue as it stands. */
export function issuePresses({ org, issue }: IssueRead): InboxView['presses'] {
  const { id, shortId, status } = issue
  const target = { issue: shortId || id, org }
  const change = (input: object) => ({
    fn: 'sentry.change_issue',
    input: { ...target, ...input },
    ends: true,
  })
  return {
    ...(status !== 'resolved' && {
      resolve: change({ to: 'resolved' }),
      next: change({ to: 'resolved', next: true }),
    }),
    ...(status !== 'ignored' && { archive: change({ to: 'ignored' }) }),
    assign: { fn: 'sentry.change_assignee', input: target },
  }
}
