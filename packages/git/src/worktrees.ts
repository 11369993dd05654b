import type { GitAnswer } from './git.ts'
import { notHereYet } from './not-here-yet.ts'

export interface ListedWorktree {
  path: string
  /** As a full ref ("refs/heads/main"); absent on a detached commit. */
  branch?: string
}

/** Every worktree of the folder’s repository, the person’s own checkout among them. */
export async function worktreesOf(_folder: string): Promise<ListedWorktree[]> {
  return notHereYet('worktreesOf')
}

/** Checks a branch out into a new folder; with `made` it makes the branch at the current commit. */
export async function addWorktree(
  _repo: string,
  _worktree: { path: string; branch: string; made: boolean },
): Promise<GitAnswer> {
  return notHereYet('addWorktree')
}

/** Takes a worktree away with all that is in it. */
export async function removeWorktree(_repo: string, _path: string): Promise<void> {
  return notHereYet('removeWorktree')
}
