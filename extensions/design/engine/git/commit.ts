export interface Author {
  name: string
  email?: string
}

/** Answers the new commit; undefined when nothing differed. */
export function commit(
  _dir: string,
  _message: string,
  _author: Author,
  _paths?: string[],
): string | undefined {
  throw new Error('not here yet')
}

/** Stages linked assets as plain files with what they point at. */
export function carryLinks(_dir: string) {
  throw new Error('not here yet')
}

/** Paths whose content differs from the last commit, new ones included and ignored ones not. */
export function uncommitted(_dir: string): string[] {
  throw new Error('not here yet')
}
