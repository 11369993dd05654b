import type { GitHubRepo } from '../client/types.ts'

export type Merge = 'merge' | 'squash' | 'rebase'

/** The ways to merge a pull request, the usual one first. */
export const MERGES = ['merge', 'squash', 'rebase'] as const

/** Those that the repository allows; all when it doesn’t say. */
export function mergesOf(repository: GitHubRepo): Merge[] {
  const allowed = {
    merge: repository.allow_merge_commit,
    squash: repository.allow_squash_merge,
    rebase: repository.allow_rebase_merge,
  }
  return MERGES.filter((way) => allowed[way] !== false)
}
