import { count } from '#packages/contracts'
import { client } from '../client/index.ts'
import type { GitHubComment, GitHubIssue } from '../client/types.ts'
import { repoOf } from '../repos/page.ts'
import { brief } from './rows.ts'

const COMMENTS = 50

/** One issue with its comments, the oldest first. */
export async function oneIssue({ repo: named, number }: { repo: string; number: number }) {
  const repo = repoOf(named)
  const path = `repos/${repo}/issues/${number}`
  const what = `Issue #${number} in ${repo}`
  const issue = await client.call<GitHubIssue>(path, { what })
  const comments = issue.comments
    ? await client.call<GitHubComment[]>(`${path}/comments?per_page=${COMMENTS}`, { what })
    : []
  const counted = count(issue.comments ?? 0, 'comment')
  return {
    summary: `#${number} ${issue.title} (${issue.state}, ${counted})`,
    data: {
      ...brief(issue),
      text: issue.body ?? '',
      comments: comments.map(({ user, created_at: at = '', body, html_url: link }) => ({
        by: user?.login,
        at: Date.parse(at),
        text: body ?? '',
        link,
      })),
    },
  }
}
