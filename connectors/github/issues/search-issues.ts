import { client } from '../client/index.ts'
import { queried } from '../client/requests.ts'
import type { GitHubIssue } from '../client/types.ts'

export interface FoundIssues {
  rows: GitHubIssue[]
  /** How many there are in all. */
  total: number
}

/**
 * Issues and pull requests by GitHub’s own search words, those updated last first.
 * https://docs.github.com/en/search-github/searching-on-github/searching-issues-and-pull-requests
 */
export async function searchIssues(query: string, count: number): Promise<FoundIssues> {
  const q = query.trim().replace(/\s+/g, ' ')
  const page = await client.call<{ items?: GitHubIssue[]; total_count?: number }>(
    queried('search/issues', { q, sort: 'updated', order: 'desc', per_page: count }),
  )
  const rows = page.items ?? []
  return { rows, total: page.total_count ?? rows.length }
}

/** What the search takes for a state; nothing for all. */
export function stateQ(state: string): string {
  return state === 'all' ? '' : `is:${state}`
}

/** A state before its noun: "open ", and nothing for all. */
export function stateWord(state: string): string {
  return state === 'all' ? '' : `${state} `
}
