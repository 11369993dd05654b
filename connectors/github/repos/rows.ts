import { present, whenOf } from '#packages/contracts'
import type { GitHubRepo } from '../client/types.ts'

export function repoRow(repo: GitHubRepo) {
  return present({
    name: repo.full_name ?? '',
    about: repo.description || undefined,
    pushed: whenOf(repo.pushed_at) || undefined,
    language: repo.language || undefined,
    private: repo.private || undefined,
    owner: repo.owner?.login,
  })
}
