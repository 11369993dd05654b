import type { GitHubEvent, GitHubPull, GitHubUser } from '../client/types.ts'

interface Review {
  user: GitHubUser
  /** GitHub’s word; "asked" for a review that isn’t there yet. */
  state: string
}

/** Whose review is asked, then everyone else who reviewed with their latest one. */
export function reviewsOf(pull: GitHubPull, timeline: GitHubEvent[]): Review[] {
  const reviews = new Map<string, Review>()
  for (const { event, user, state } of timeline) {
    if (event !== 'reviewed' || !user?.login) continue
    reviews.set(user.login.toLowerCase(), { user, state: state?.toLowerCase() || 'commented' })
  }
  const requested = pull.requested_reviewers ?? []
  for (const { login = '' } of requested) reviews.delete(login.toLowerCase())
  return [...requested.map((user) => ({ user, state: 'asked' })), ...reviews.values()]
}

/** A review’s state as the view names it. */
export function reviewState(state = ''): string {
  switch (state.toLowerCase()) {
    case 'approved':
    case 'asked':
      return state.toLowerCase()
    case 'changes_requested':
      return 'changes'
    default:
      return 'commented'
  }
}
