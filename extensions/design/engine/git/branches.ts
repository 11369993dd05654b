import { rmSync } from 'node:fs'
import { git, splitAtNul, tryGit } from './git.ts'
import { everyFileOf } from './history.ts'
import { holdsPath, removeIn, safePaths } from './paths.ts'
import { checkOut, orGone } from './restore.ts'

/** A new branch from the last commit, checked out at `at`. */
export function branchOff(dir: string, branch: string, at: string) {
  git(dir, ['worktree', 'add', '-q', '-b', branch, at, 'HEAD'])
}

/** Checks a branch out once more, when whatever cleared the caches took its folder. */
export function checkOutAgain(dir: string, branch: string, at: string) {
  tryGit(dir, ['worktree', 'prune'])
  tryGit(dir, ['worktree', 'add', '-q', at, branch])
}

/** Removes what `branchOff` checked out, and its branch: take from it before. */
export function dropWorktree(dir: string, branch: string, at: string) {
  tryGit(dir, ['worktree', 'remove', '--force', '--force', at])
  rmSync(at, { recursive: true, force: true })
  // Git keeps a branch whose folder it doesn’t know to be gone.
  tryGit(dir, ['worktree', 'prune'])
  tryGit(dir, ['branch', '-q', '-D', branch])
}

/** The branches whose names begin so. */
export function branchesFrom(dir: string, start: string): string[] {
  const all = tryGit(dir, ['for-each-ref', '--format=%(refname:lstrip=2)', 'refs/heads'])
  return (all ?? '').split('\n').filter((branch) => branch.startsWith(start))
}

/** Paths that the branch changed since it left the design. */
export function branchFiles(dir: string, branch: string): string[] {
  const range = ['--name-only', '--no-renames', '-z', `HEAD...${branch}`]
  return splitAtNul(tryGit(dir, ['diff', ...range]))
}

/** Takes paths from a branch; those that it doesn’t have are removed. */
export function takeFrom(dir: string, branch: string, paths: string[]) {
  const there = everyFileOf(dir, branch)
  const safe = safePaths(paths)
  const inBranch = safe.filter((path) => holdsPath(there, path))
  for (const path of safe) if (!inBranch.includes(path)) removeIn(dir, path)
  orGone(dir, inBranch, () => checkOut(dir, branch, inBranch))
}
