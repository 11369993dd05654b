/*
 * Reduces GitHub's answers to one word of state and one list of assignees.
 */
import type { GitHubIssue, GitHubPull } from '../client/types.ts'

/**
 * The order matters: a merged pull request is also closed, and a closed one may still be a draft.
 */
export function pullState({ merged, merged_at: mergedAt, state, draft }: GitHubPull) {
  if (merged || mergedAt) return 'merged'
  if (state === 'closed') return 'closed'
  return draft ? 'draft' : 'open'
}

export function issueState({ state }: GitHubIssue) {
  return state === 'closed' ? 'closed' : 'open'
}

/** Whoever it is assigned to; old answers name one alone. */
export function assigneesOf({ assignees, assignee }: GitHubIssue | GitHubPull) {
  return assignees?.length ? assignees : assignee ? [assignee] : []
}
