/** Runs git in a design’s folder, to its end. Throws with git’s own words when it fails. */
export function git(
  _dir: string,
  _args: string[],
  _options?: { input?: string; env?: Record<string, string> },
): string {
  throw new Error('not here yet')
}

/** The same, but undefined when it fails. */
export function tryGit(_dir: string, _args: string[]): string | undefined {
  throw new Error('not here yet')
}

export function hasGit(): boolean {
  throw new Error('not here yet')
}

export function isRepo(_dir: string): boolean {
  throw new Error('not here yet')
}

/** The commit that the folder stands on. */
export function head(_dir: string): string | undefined {
  throw new Error('not here yet')
}

/** Makes the folder a repository; one that is one stays as it is. */
export function init(_dir: string) {
  throw new Error('not here yet')
}
