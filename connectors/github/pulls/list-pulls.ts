import { count, line, present, whenOf } from '#packages/contracts'
import { client } from '../client/index.ts'
import { queried } from '../client/requests.ts'
import type { GitHubPull } from '../client/types.ts'
import { stateWord } from '../issues/search-issues.ts'
import { repoOf } from '../repos/page.ts'

const TITLE_LETTERS = 120

/** GitHub lists merged ones only among the closed. */
const MERGED_PAGE = 50

interface PullList {
  repo: string
  state: 'open' | 'closed' | 'merged' | 'all'
  count: number
}

/** A repository’s pull requests, those updated last first. */
export async function listPulls({ repo: named, state, count: most }: PullList) {
  const repo = repoOf(named)
  const isMerged = state === 'merged'
  const path = queried(`repos/${repo}/pulls`, {
    state: isMerged ? 'closed' : state,
    sort: 'updated',
    direction: 'desc',
    per_page: isMerged ? MERGED_PAGE : most,
  })
  const answered = await client.call<GitHubPull[]>(path, { what: repo })
  const pulls = answered.filter((pull) => !isMerged || pull.merged_at).slice(0, most)
  const newest = answered.length >= most ? ', the most recently updated' : ''
  return {
    summary: pulls.length
      ? `${count(pulls.length, `${stateWord(state)}pull request`)} in ${repo}${newest}`
      : `No ${stateWord(state)}pull requests in ${repo}`,
    data: pulls.map(pullRow),
  }
}

function pullRow(pull: GitHubPull) {
  const { number, title, merged_at: merged, state, draft, user, head, updated_at: updated } = pull
  return present({
    number,
    title: line(title, TITLE_LETTERS),
    merged: whenOf(merged) || undefined,
    state: merged || state === 'open' ? undefined : state,
    draft: draft || undefined,
    by: user?.login,
    branch: head?.ref,
    updated: whenOf(updated),
  })
}
