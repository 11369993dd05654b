export interface Logged {
  sha: string
  subject: string
  /** A name. */
  author: string
  /** Milliseconds. */
  at: number
}

/** The newest first. */
export function log(_dir: string, _most = 200): Logged[] {
  throw new Error('not here yet')
}

/** The paths that a commit changed. */
export function filesOf(_dir: string, _commit: string): string[] {
  throw new Error('not here yet')
}

/** Every path in a commit. */
export function filesAt(_dir: string, _commit: string): Set<string> {
  throw new Error('not here yet')
}

/**
 * Changes with every commit, and is read without git: whoever looked at the history with the same
 * mark has seen all of it.
 */
export function historyMark(_dir: string): string {
  throw new Error('not here yet')
}
