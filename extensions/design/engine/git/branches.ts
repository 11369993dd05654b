/** A new branch from the last commit, checked out at `at`. */
export function branchOff(_dir: string, _branch: string, _at: string) {
  throw new Error('not here yet')
}

/** Removes what `branchOff` checked out, and its branch. */
export function dropWorktree(_dir: string, _at: string) {
  throw new Error('not here yet')
}

/** Paths that the branch changed since it left the design. */
export function branchFiles(_dir: string, _branch: string): string[] {
  throw new Error('not here yet')
}

/** Takes paths from a branch; those that it doesn’t have are removed. */
export function takeFrom(_dir: string, _branch: string, _paths: string[]) {
  throw new Error('not here yet')
}
