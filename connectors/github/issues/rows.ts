import { line, present, whenOf } from '#packages/contracts'
import type { GitHubIssue, GitHubLabel } from '../client/types.ts'

const TITLE_LETTERS = 120

/** An issue or pull request in a few words. */
export function brief(issue: GitHubIssue) {
  const { number, title, state, user, html_url: link, updated_at: updated } = issue
  const labels = labelNames(issue.labels)
  return present({
    number,
    title: line(title, TITLE_LETTERS),
    state,
    by: user?.login,
    labels: labels.length ? labels : undefined,
    updated: whenOf(updated),
    link,
  })
}

/** A found issue, which may be of any repository. */
export function rowOf(issue: GitHubIssue) {
  return { repo: repoOfIssue(issue), ...brief(issue) }
}

/** "owner/name", from the address that GitHub gives for it. */
export function repoOfIssue({ repository_url: url = '' }: GitHubIssue): string {
  return url.split('/repos/')[1] ?? ''
}

export function labelNames(labels: (GitHubLabel | string)[] | undefined): string[] {
  return (labels ?? []).flatMap((label) => (typeof label === 'string' ? label : label.name) || [])
}
