import { notHereYet } from '../not-here-yet.ts'
import type { CodeProject, Worktree } from '../types.ts'

export async function makeWorktree(
  _project: Pick<CodeProject, 'id' | 'name' | 'folder'>,
  _branch: string,
  _run: string,
): Promise<Worktree> {
  return notHereYet('makeWorktree')
}

/** What the run changed there: paths from the repository’s top, and its commit if it made one. */
export async function readBack(
  _worktree: Worktree,
): Promise<{ files: string[]; commit?: string; branch: string }> {
  return notHereYet('readBack')
}

export async function dropWorktree(_worktree: Worktree): Promise<void> {
  return notHereYet('dropWorktree')
}

/** Drops it, and the branch that was made for it. */
export async function undoWorktree(_worktree: Worktree): Promise<void> {
  return notHereYet('undoWorktree')
}

/** Drops those whose folder or branch went; passes over active sessions. */
export async function sweepWorktrees(): Promise<void> {
  return notHereYet('sweepWorktrees')
}
