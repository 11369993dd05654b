/**
 * Puts paths back as they were when `from` kept the folder, else as last committed. Of those that
 * weren’t there, only the ones in `made` are removed; all of them when it is absent.
 */
export function restore(_dir: string, _paths: string[], _made?: Set<string>, _from?: string) {
  throw new Error('not here yet')
}

/**
 * Makes the files those of a commit and leaves the branch where it is, so that the next commit
 * records it. Commit what differs before: see `uncommitted`.
 */
export function resetTo(_dir: string, _commit: string) {
  throw new Error('not here yet')
}
